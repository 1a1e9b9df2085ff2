import { memo, useEffect, useMemo, useState } from 'react';
import { Virtualizer } from 'virtua';
import { inBatches } from '@/core/values/list_readers';
import { Tappable } from '@/ui_kit/basics/tappable';
import { useHold } from '@/ui_kit/gestures';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import BrokenIcon from '~icons/ic/round-broken-image';
import { StillSticker } from '../stickers/sticker_images';
import type { StickerAsset } from '../stickers/sticker_pack';

const COLUMNS = 5;
/** The first rows, as many as fit in the panel, are always rendered. The others are rendered when scrolled into view. */
const MOUNTED_ROWS = [0, 1, 2, 3];

interface StickerGridProps {
  stickers: readonly StickerAsset[];
  onTap: (sticker: StickerAsset) => void;
  onHold?: (sticker: StickerAsset) => void;
}

export const StickerGrid = memo(({ stickers, onTap, onHold }: StickerGridProps) => {
  const rows = useMemo(() => inBatches(stickers, COLUMNS), [stickers]);
  return (
    <Virtualizer data={rows} keepMounted={MOUNTED_ROWS.filter((index) => index < rows.length)}>
      {(row, index) => (
        <div key={index} className="grid grid-cols-5 gap-10 px-12 pt-10">
          {row.map((sticker) => (
            <StickerCell key={sticker.id} sticker={sticker} onTap={onTap} onHold={onHold} />
          ))}
        </div>
      )}
    </Virtualizer>
  );
});

type StickerCellProps = Omit<StickerGridProps, 'stickers'> & { sticker: StickerAsset };

function StickerCell({ sticker, onTap, onHold }: StickerCellProps) {
  const hold = useHold<HTMLButtonElement>(() => onHold?.(sticker));
  const [isBroken, setBroken] = useState(false);
  return (
    <Tappable
      ref={onHold && hold}
      label={sticker.name || '贴纸'}
      press="shrink"
      onTap={() => (isBroken ? showWarningToast('表情加载失败，暂时不能发送') : onTap(sticker))}
      className="flex aspect-square items-center justify-center"
    >
      <StillSticker
        sticker={sticker}
        alt=""
        className="size-full max-h-54 max-w-54"
        placeholder={<span className="absolute inset-6 rounded-10 bg-accent-tint" />}
        fallback={<BrokenMark onShown={setBroken} />}
      />
    </Tappable>
  );
}

/** Shows that a sticker failed to load. The other user would not see it either. */
function BrokenMark({ onShown }: { onShown: (isShown: boolean) => void }) {
  useEffect(() => {
    onShown(true);
    return () => onShown(false);
  }, [onShown]);
  return (
    <span className="absolute inset-6 flex items-center justify-center rounded-10 bg-accent-tint text-tertiary">
      <BrokenIcon className="size-20" />
    </span>
  );
}
