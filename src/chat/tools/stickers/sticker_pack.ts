import { formatBeans, type Money } from '@/core/money';
import { readObjects } from '@/core/values/list_readers';
import { intOf, isJsonObject, type JsonObject, readFlag, textOf } from '@/core/values/readers';

export interface StickerAsset {
  id: string;
  name: string;
  url: string;
  /** Identifies this version of the picture. */
  hash: string;
  isAnimated: boolean;
}

export interface StickerPack {
  id: string;
  title: string;
  /** "" for a pack without an icon. */
  iconUrl: string;
  price: Money;
  isOwned: boolean;
  /** The pack has a tab in the emoji panel. */
  isOnPanel: boolean;
}

const isId = (id: string) => /^\d*[1-9]\d*$/.test(id);

const readSticker = (json: JsonObject): StickerAsset => ({
  id: textOf(json.id ?? json.assetId),
  name: textOf(json.name),
  url: textOf(json.ossId ?? json.url),
  hash: textOf(json.fileHash),
  isAnimated: textOf(json.assetType) === 'animated_webp',
});

/** Leaves out stickers that cannot be shown. */
export const readStickers = (data: unknown): StickerAsset[] =>
  readObjects(data, readSticker).filter(({ id, url }) => isId(id) && url);

const readPack = (json: JsonObject): StickerPack => ({
  id: textOf(json.id),
  title: textOf(json.title),
  iconUrl: textOf(json.tabOssId ?? json.tabIconUrl) || textOf(json.coverOssId ?? json.coverUrl),
  price: intOf(json.priceCents),
  isOwned: readFlag(json.purchased),
  isOnPanel: readFlag(json.addedToPanel),
});

export const readPacks = (data: unknown): StickerPack[] =>
  readObjects(data, readPack).filter(({ id }) => isId(id));

/** Returns undefined if the data is not a pack. */
export const readPackStickers = (data: unknown): StickerAsset[] | undefined =>
  isJsonObject(data) && isId(textOf(data.id)) ? readStickers(data.stickers) : undefined;

export const packPriceLabel = ({ price }: StickerPack) => (price > 0 ? formatBeans(price) : '免费');
