import { bareId } from '@/core/network/json';
import { readInt, textOf, textOr, textsIn } from '@/core/values/readers';
import { emojiOfFile } from '@/ui_kit/inputs/emoji_set';
import { makePayload, type Payload, readPayloadData } from './payload';

/** A gift that was bought for somebody. Its number tells one purchase from another. */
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
  /** "" for a sticker of no pack. */
  packId: string;
  assetId: string;
  url: string;
  hash: string;
  /** The code of the app's own emoji that it is, for one without an address. */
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

/** None when nothing tells what it looks like. */
export function readSticker(payload: Payload): Sticker | undefined {
  const data = readPayloadData(payload, 'px_sticker');
  if (!data) return undefined;
  const sticker = textsIn(data, 'source', 'packId', 'assetId', 'url', 'hash');
  const emoji = emojiOfFile(textOf(data.localKey));
  return sticker.url || emoji || Number(sticker.assetId) > 0 ? { ...sticker, emoji } : undefined;
}

export const stickerPayload = ({ source, packId, assetId, url, hash }: Sticker): Payload =>
  makePayload('px_sticker', { source, assetId: bareId(assetId), url, hash }, { packId: bareId(packId) });
