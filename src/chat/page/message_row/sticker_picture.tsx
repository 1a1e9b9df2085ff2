import type { ReactNode } from 'react';
import type { Sticker } from '@/chat/service/messages/payloads/gifts_and_stickers';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';

interface StickerPictureProps {
  sticker: Sticker;
  className: string;
  placeholder?: ReactNode;
}

/** Its sender chose the id and the hash, so only the address can tell one sticker from another. */
export const StickerPicture = ({ sticker, ...look }: StickerPictureProps) => (
  <NetworkImageView url={sticker.url} namespace="sticker" fit="contain" alt="表情" {...look} />
);
