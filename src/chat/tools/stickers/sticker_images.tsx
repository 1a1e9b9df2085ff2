import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { Sticker } from '@/chat_service/messages/payloads/gifts_and_stickers';
import { mediaCache } from '@/core/storage/media_cache';
import { emojiLabel, emojiPicture } from '@/ui_kit/inputs/emoji_set';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import PackIcon from '~icons/ic/round-auto-awesome-mosaic';
import type { StickerAsset, StickerPack } from './sticker_pack';
import { requestSticker, stickerById } from './stickers_by_id';

/** Shared, so that a sticker is cached once for chats and grids. */
const NAMESPACE = 'sticker';
/** In pixels. Wide enough for any grid cell on a high-density screen. */
const STILL_WIDTH = 160;

interface StickerImageProps {
  url: string;
  className?: string;
  placeholder?: ReactNode;
  /** Shown if the sticker fails to load. */
  fallback?: ReactNode;
  alt?: string;
}

/** The sender chooses the id and the hash of a sticker, so only its URL is a safe cache key. */
export const StickerImage = ({ alt = '表情', ...picture }: StickerImageProps) => (
  <NetworkImageView namespace={NAMESPACE} fit="contain" alt={alt} {...picture} />
);

/** Shows the first frame only. For grids. */
export const StillSticker = ({
  sticker,
  ...look
}: { sticker: StickerAsset } & Omit<StickerImageProps, 'url'>) =>
  sticker.isAnimated ? (
    <FirstFrame key={sticker.url} url={sticker.url} {...look} />
  ) : (
    <StickerImage url={sticker.url} {...look} />
  );

/** Falls back to the animated picture if the first frame cannot be drawn. */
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

/** A sticker in a message, which has a URL, one of the app's emoji, or only an id. */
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
