import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { Sticker } from '@/chat_service/messages/payloads/gifts_and_stickers';
import { mediaCache } from '@/core/storage/media_cache';
import { emojiLabel, emojiPicture } from '@/ui_kit/inputs/emoji_set';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import PackIcon from '~icons/ic/round-auto-awesome-mosaic';
import type { StickerAsset, StickerPack } from './sticker_pack';
import { requestSticker, stickerById } from './stickers_by_id';

/** A sticker is kept once, whether it was seen in a chat or among the user's own. */
const NAMESPACE = 'sticker';
/** Wide enough for a cell of any grid on a sharp screen. */
const STILL_WIDTH = 160;

interface StickerImageProps {
  url: string;
  className?: string;
  placeholder?: ReactNode;
  /** Stands there when the sticker cannot be had. */
  fallback?: ReactNode;
  alt?: string;
}

/** Strangers choose the id and the hash in a message, so only the address tells one sticker from another. */
export const StickerImage = ({ alt = '表情', ...picture }: StickerImageProps) => (
  <NetworkImageView namespace={NAMESPACE} fit="contain" alt={alt} {...picture} />
);

/** For grids, where nothing moves. */
export const StillSticker = ({
  sticker,
  ...look
}: { sticker: StickerAsset } & Omit<StickerImageProps, 'url'>) =>
  sticker.isAnimated ? (
    <FirstFrame key={sticker.url} url={sticker.url} {...look} />
  ) : (
    <StickerImage url={sticker.url} {...look} />
  );

/** When the first frame cannot be had, the picture itself stands in, with its own ways to recover. */
function FirstFrame({ placeholder, ...picture }: StickerImageProps) {
  const { url, className = '', alt = '表情' } = picture;
  const canvas = useRef<HTMLCanvasElement>(null);
  const [state, setState] = useState<'waiting' | 'drawn' | 'failed'>('waiting');
  useEffect(() => {
    let isShown = true;
    const draw = async () => {
      const file = await mediaCache.fetchCachedMedia({ url, namespace: NAMESPACE });
      if (!isShown) return;
      const frame = await createImageBitmap(file, { resizeWidth: STILL_WIDTH, resizeQuality: 'high' });
      if (!canvas.current) return frame.close();
      canvas.current.width = frame.width;
      canvas.current.height = frame.height;
      canvas.current.getContext('bitmaprenderer')!.transferFromImageBitmap(frame);
      setState('drawn');
    };
    draw().catch(() => isShown && setState('failed'));
    return () => {
      isShown = false;
    };
  }, [url]);
  if (state === 'failed') return <StickerImage placeholder={placeholder} {...picture} />;
  return (
    <span className={`relative block shrink-0 overflow-hidden ${className}`}>
      {state === 'waiting' && placeholder}
      <canvas
        ref={canvas}
        role="img"
        aria-label={alt}
        className="absolute inset-0 size-full object-contain"
      />
    </span>
  );
}

interface SentStickerProps extends Omit<StickerImageProps, 'url'> {
  sticker: Sticker;
}

/** A sticker as a message tells of it: by its address, as a picture of the app, or by its id alone. */
export function SentSticker({ sticker, ...look }: SentStickerProps) {
  const { url, emoji, assetId } = sticker;
  if (url) return <StickerImage url={url} {...look} />;
  if (emoji) {
    return (
      <img src={emojiPicture(emoji)} alt={emojiLabel(emoji)} className={`object-contain ${look.className}`} />
    );
  }
  return <StickerById assetId={assetId} {...look} />;
}

const StickerById = observer(({ assetId, ...look }: Omit<StickerImageProps, 'url'> & { assetId: string }) => {
  const sticker = stickerById(assetId);
  useEffect(() => void requestSticker(assetId), [assetId]);
  if (typeof sticker === 'object') return <StickerImage url={sticker.url} {...look} />;
  return <span className={`block ${look.className}`}>{sticker ? look.fallback : look.placeholder}</span>;
});

export const StickerPackImage = ({ pack, className = '' }: { pack: StickerPack; className?: string }) => (
  <NetworkImageView
    url={pack.iconUrl}
    namespace="emoji_pack"
    className={className}
    placeholder={
      <span className="flex size-full items-center justify-center text-tertiary">
        <PackIcon className="size-22" />
      </span>
    }
  />
);
