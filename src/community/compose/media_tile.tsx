import { observer } from 'mobx-react-lite';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { ProgressRing } from '@/ui_kit/basics/progress_ring';
import { Tappable } from '@/ui_kit/basics/tappable';
import BrokenIcon from '~icons/ic/round-broken-image';
import CloseIcon from '~icons/ic/round-close';
import ErrorIcon from '~icons/ic/round-error-outline';
import PlayIcon from '~icons/ic/round-play-arrow';
import type { ComposerMedia } from './composer_media';
import type { ComposerScreen } from './composer_screen';

interface MediaTileProps {
  item: ComposerMedia;
  /** Starts at 1. */
  position: number;
  screen: ComposerScreen;
}

/** A picked picture or video with its progress. */
export const MediaTile = observer(({ item, position, screen }: MediaTileProps) => {
  const { isVideo, isPreparing, isUploading, progress, error } = item;
  const name = `${isVideo ? '视频' : '图片'} ${position}`;
  return (
    <div
      className={`relative size-full overflow-hidden rounded-12 ${isVideo ? 'bg-black/70' : 'bg-surface'}`}
    >
      <Tappable
        label={`查看${name}`}
        quiet
        press="none"
        onTap={() => screen.preview(item)}
        className="absolute inset-0 size-full"
      >
        <TilePicture item={item} />
      </Tappable>
      {(isPreparing || isUploading || error) && (
        <div
          className={`pointer-events-none absolute inset-0 flex items-center justify-center text-white ${
            isPreparing || isUploading ? 'bg-black/42' : 'bg-black/50'
          }`}
        >
          {isPreparing && <LoadingIndicator className="text-white" />}
          {isUploading && <ProgressRing progress={progress} size={30} strokeWidth={3} />}
          {error && !isUploading && <ErrorIcon className="size-22" />}
        </div>
      )}
      {!screen.isPublishing && (
        <Tappable
          label={`移除${name}`}
          onTap={() => screen.remove(item)}
          className="tap absolute! top-4 right-4 flex size-20 items-center justify-center rounded-full bg-black/55 text-white"
        >
          <CloseIcon className="size-13" />
        </Tappable>
      )}
      <span className="pointer-events-none absolute bottom-4 left-4 min-w-16 rounded-4 bg-black/55 px-4 text-center text-10 font-bold text-white tabular-nums">
        {position}
      </span>
    </div>
  );
});

const TilePicture = observer(({ item }: { item: ComposerMedia }) => {
  const { file, picked, cover, isVideo, isUnreadable } = item;
  const picture = isVideo ? cover : (file ?? picked);
  return (
    <>
      {picture && !isUnreadable && (
        <img
          src={picture.address}
          alt=""
          draggable={false}
          decoding="async"
          className="absolute inset-0 size-full object-cover"
          onError={item.markUnreadable}
        />
      )}
      {isUnreadable && <BrokenIcon className="m-auto size-24 text-tertiary" />}
      {isVideo && !isUnreadable && (
        <PlayIcon className="absolute inset-0 m-auto size-30 text-white drop-shadow-[0_1px_6px_#00000073]" />
      )}
    </>
  );
});
