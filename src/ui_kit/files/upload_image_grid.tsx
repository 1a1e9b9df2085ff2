import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import AddIcon from '~icons/ic/round-add';
import BrokenIcon from '~icons/ic/round-broken-image';
import CloseIcon from '~icons/ic/round-close';
import RetryIcon from '~icons/ic/round-refresh';
import { LoadingIndicator } from '../basics/loading_indicator';
import { Tappable } from '../basics/tappable';
import { NetworkImageView } from '../media/network_image_view';
import type { FormPictures } from './form_pictures';
import type { UploadEntry } from './upload_entry';

interface GridProps {
  pictures: FormPictures;
  /** While the form is being submitted. */
  disabled?: boolean;
  /** Opens the picture in the viewer. */
  onOpen?: (index: number) => void;
  /** Tiles before the pictures, such as those that can no longer be changed. */
  before?: readonly ReactNode[];
  /** Fits three tiles into the width. */
  threeInRow?: boolean;
}

/** The pictures of a form, with the progress of their uploads. */
export const UploadImageGrid = observer(
  ({ pictures, disabled, onOpen, before = [], threeInRow = false }: GridProps) => (
    <fieldset
      disabled={disabled}
      className={threeInRow ? 'grid grid-cols-3 gap-8 [--tile:100%]' : 'flex flex-wrap gap-10'}
    >
      {before}
      {pictures.entries.map((entry, index) => (
        <UploadImageTile
          key={entry.key}
          entry={entry}
          position={before.length + index + 1}
          onRetry={() => pictures.retry(index)}
          onRemove={() => pictures.remove(index)}
          onOpen={onOpen && (() => onOpen(index))}
        />
      ))}
      {pictures.entries.length < pictures.maxCount && <AddImageTile onTap={pictures.add} />}
    </fieldset>
  ),
);

const TILE = 'aspect-square w-(--tile,92px) rounded-14';

/** Follows the pictures while more can be added. */
const AddImageTile = ({ onTap }: { onTap: () => void }) => (
  <Tappable
    label="添加图片"
    className={`flex items-center justify-center border bg-page-background text-accent ${TILE}`}
    onTap={onTap}
  >
    <AddIcon className="size-30" />
  </Tappable>
);

interface TileProps {
  entry: UploadEntry;
  position: number;
  onRetry: () => void;
  onRemove: () => void;
  onOpen?: () => void;
}

const UploadImageTile = observer(({ entry, position, onRetry, onRemove, onOpen }: TileProps) => (
  <div className={`relative overflow-hidden ${TILE}`}>
    <UploadPicture entry={entry} label={`图片 ${position}`} />
    {onOpen && (
      <Tappable label={`查看图片 ${position}`} className="absolute inset-0 size-full" onTap={onOpen} />
    )}
    {(entry.uploading || entry.error) && (
      <div className="absolute inset-0 flex flex-col items-center justify-center bg-black/52 text-11 text-white">
        {entry.isUnfit ? (
          <p className="px-6 text-center text-10 leading-tight wrap-anywhere">{entry.error}</p>
        ) : entry.error ? (
          <Tappable className="flex flex-col items-center gap-4 font-extrabold" onTap={onRetry}>
            <RetryIcon className="size-24" />
            重试
          </Tappable>
        ) : (
          <>
            <LoadingIndicator className="text-white" />
            <span className="mt-5 font-bold tabular-nums">{Math.round(entry.progress * 100)}%</span>
          </>
        )}
      </div>
    )}
    <Tappable
      label={`移除图片 ${position}`}
      className="tap absolute! top-4 right-4 flex size-22 items-center justify-center rounded-full bg-black/54 text-white"
      onTap={onRemove}
    >
      <CloseIcon className="size-14" />
    </Tappable>
  </div>
));

function UploadPicture({ entry: { file, stored }, label }: { entry: UploadEntry; label: string }) {
  const [isBroken, setBroken] = useState(false);
  const missing = (
    <span className="flex size-full items-center justify-center bg-black/[8.6%] text-tertiary">
      <BrokenIcon className="size-24" />
    </span>
  );
  if (!file) {
    return (
      <NetworkImageView
        url={stored?.url}
        namespace="form_picture"
        cacheKey={stored?.ossId}
        placeholder={missing}
        alt={label}
        className="size-full"
      />
    );
  }
  return isBroken ? (
    missing
  ) : (
    <img src={file.address} alt={label} className="size-full object-cover" onError={() => setBroken(true)} />
  );
}
