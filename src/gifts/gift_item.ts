import type { Money } from '@/core/money';
import { cachedListFetch } from '@/core/network';
import { accountCache } from '@/core/storage/cache_store';
import { readObjects } from '@/core/values/list_readers';
import { intOf, type JsonObject, textOf, valueIn } from '@/core/values/readers';

/** A gift in the shop. */
export interface GiftItem {
  id: string;
  name: string;
  pictureUrl: string;
  /** The URL of the animation, "" if there is none. */
  svgaUrl: string;
  price: Money;
}

const CACHE_KEY = 'gift_list_v1';
const SIX_HOURS = 6 * 3_600_000;

const readGiftItem = (json: JsonObject): GiftItem => ({
  id: textOf(json.id),
  name: textOf(json.name),
  pictureUrl: textOf(valueIn(json, 'pngOssId', 'pngUrl')),
  svgaUrl: textOf(valueIn(json, 'svgaOssId', 'svgaUrl')),
  price: intOf(json.priceCents),
});

const readGifts = (data: unknown): GiftItem[] =>
  readObjects(data, readGiftItem).filter(({ id, name }) => Number(id) > 0 && name);

/** Returns the cached gifts, to show until `loadGifts` has the current prices. */
export const loadCachedGifts = (): GiftItem[] => readGifts(accountCache.read(CACHE_KEY));

export const loadGifts = () =>
  cachedListFetch('/app/gift/list', '获取礼物列表', {
    cacheKey: CACHE_KEY,
    maxAge: SIX_HOURS,
    forceRefresh: true,
    read: readGifts,
  });
