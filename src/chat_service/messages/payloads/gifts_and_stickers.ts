import { bareId } from '@/core/network/json';
import { readInt, textOf, textOr, textsIn } from '@/core/values/readers';
import { emojiOfFile } from '@/ui_kit/inputs/emoji_set';
import { makePayload, type Payload, readId, readPayloadData } from './payload';

/** A gift bought for another user. `giftNo` identifies the purchase. */
export interface GiftCard {
  giftName: string;
  giftNo: string;
  giftId: string;
  quantity: number;
  receiverImUserId: string;
  senderName: string;
  pngOssId: string;
  svgaOssId: string;
}

export interface Sticker {
  source: string;
  /** "" if the sticker has no pack. */
  packId: string;
  assetId: string;
  url: string;
  hash: string;
  /** The code of a built-in emoji, for stickers without an address. */
  emoji?: string;
}

export function readGiftCard(payload: Payload): GiftCard | undefined {
  const data = readPayloadData(payload, 'px_gift');
  if (!data || !(textOf(data.giftName) || textOf(data.giftNo))) return undefined;
  return {
    ...textsIn(data, 'giftNo', 'giftId', 'receiverImUserId'),
    ...textsIn(data, 'senderName', 'pngOssId', 'svgaOssId'),
    giftName: textOr(data.giftName, '礼物'),
    quantity: readInt(data.quantity, 1),
  };
}

/** Undefined if there is no picture. */
export function readSticker(payload: Payload): Sticker | undefined {
  const data = readPayloadData(payload, 'px_sticker');
  if (!data) return undefined;
  const sticker = textsIn(data, 'source', 'packId', 'assetId', 'url', 'hash');
  const emoji = emojiOfFile(textOf(data.localKey));
  return sticker.url || emoji || Number(readId(sticker.assetId)) > 0 ? { ...sticker, emoji } : undefined;
}

export const stickerPayload = ({ source, packId, assetId, url, hash }: Sticker): Payload =>
  makePayload('px_sticker', { source, assetId: bareId(assetId), url, hash }, { packId: bareId(packId) });
