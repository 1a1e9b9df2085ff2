import type { MomentMedia } from '@/community/records';
import { Tappable } from '@/ui_kit/basics/tappable';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import PlayIcon from '~icons/ic/round-play-arrow';

interface MomentsMediaGridProps {
  media: readonly MomentMedia[];
  onTap: (index: number) => void;
  tileRadius: number;
  playBadgeSize: number;
}

const MAX_TILES = 9;
const [HALF, THIRD] = ['col-span-3 aspect-square', 'col-span-2 aspect-square'];
const TALL = 'col-span-3 row-span-2';
/** 1.45 times as high as the tiles below it. */
const WIDE = 'col-span-6 h-[calc((100cqw-12px)/3*1.45)]';

/** The tiles in a grid of six columns, by the number of pictures. The last one repeats. */
const shapes: Record<number, string[]> = {
  1: ['col-span-6 aspect-square w-[clamp(160px,66%,260px)]'],
  2: [HALF],
  3: [TALL, HALF],
  4: [HALF],
  5: [HALF, HALF, THIRD],
  6: [THIRD],
  7: [WIDE, THIRD],
  8: [HALF, HALF, THIRD],
  9: [THIRD],
};

/** The pictures and videos of a moment in a grid. */
export function MomentsMediaGrid({ media, onTap, tileRadius, playBadgeSize }: MomentsMediaGridProps) {
  const shown = media.slice(0, MAX_TILES);
  const pattern = shapes[shown.length];
  if (!pattern) return null;
  return (
    <div data-testid="moments-media-grid" className="@container">
      <div className="grid grid-cols-6 gap-6">
        {shown.map((item, index) => (
          <MediaTile
            key={index}
            item={item}
            index={index}
            onTap={() => onTap(index)}
            className={pattern[index] ?? pattern.at(-1)!}
            radius={tileRadius}
            badgeSize={playBadgeSize}
          />
        ))}
      </div>
    </div>
  );
}

interface MediaTileProps {
  item: MomentMedia;
  index: number;
  onTap: () => void;
  className: string;
  radius: number;
  badgeSize: number;
}

function MediaTile({
  item: { url, coverUrl, isVideo },
  index,
  onTap,
  className,
  radius,
  badgeSize,
}: MediaTileProps) {
  const pictureUrl = isVideo ? coverUrl : url;
  return (
    <Tappable
      data-testid={`moments-media-tile-${index}`}
      label={`${isVideo ? '视频' : '图片'} ${index + 1}`}
      quiet
      onTap={url ? onTap : undefined}
      className={`relative min-w-0 overflow-hidden ${isVideo ? 'bg-black/70' : 'bg-page-background'} ${className}`}
      style={{ borderRadius: radius }}
    >
      {pictureUrl && (
        <NetworkImageView
          url={pictureUrl}
          namespace="community_media"
          className="absolute! inset-0 size-full"
        />
      )}
      {isVideo && (
        <span
          className="absolute inset-0 m-auto flex items-center justify-center rounded-full bg-black/42 text-white"
          style={{ width: badgeSize, height: badgeSize }}
        >
          <PlayIcon className="size-[62%]" />
        </span>
      )}
    </Tappable>
  );
}
