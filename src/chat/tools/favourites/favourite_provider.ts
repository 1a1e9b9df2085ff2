import { callApi, type PagedRows } from '@/core/network';
import { isJsonObject, type JsonObject, textsIn } from '@/core/values/readers';
import {
  isCoaching,
  type PublicProviderDetail,
  readPublicProviderDetail,
} from '@/provider/public/public_provider';

/** A provider ("大神") among the user's favourites. They may no longer offer services. */
export interface FavouriteProvider {
  publicUserId: string;
  isAvailable: boolean;
  displayName: string;
  avatarUrl: string;
  unavailableReason: string;
  detail: PublicProviderDetail | undefined;
}

export const readFavouriteProvider = (json: JsonObject): FavouriteProvider => ({
  ...textsIn(json, 'publicUserId', 'displayName', 'avatarUrl', 'unavailableReason'),
  isAvailable: json.available === true,
  detail: isJsonObject(json.provider) ? readPublicProviderDetail(json.provider) : undefined,
});

/** Returns the raw JSON, which is also what the device stores. */
export const fetchFavouriteProviders = (pageNum: number, pageSize: number): Promise<PagedRows<JsonObject>> =>
  callApi('GET', '/app/provider/favorite/page', '获取大神收藏', {
    query: { pageNum, pageSize },
    readRow: (json) => json,
  });

/** "陪" for companionship, "练" for coaching. */
export const serviceLettersOf = ({ packages }: PublicProviderDetail): string[] => [
  ...(packages.some((offer) => !isCoaching(offer)) ? ['陪'] : []),
  ...(packages.some(isCoaching) ? ['练'] : []),
];
