import { observable } from 'mobx';
import { callApi } from '@/core/network';
import { SessionScope } from '@/core/session/session_scope';
import { globalCache } from '@/core/storage/cache_store';
import { readObjects } from '@/core/values/list_readers';
import { isWebAddress, type JsonObject, readInt, textOf, textOr } from '@/core/values/readers';
import type { ProfileImageKind, ProfilePicture } from './own_profile';

/** A preset avatar or cover. */
export interface PresetImage extends ProfilePicture {
  id: string;
  url: string;
  sort: number;
}

interface Catalogue {
  /** The key in the device's cache. */
  key: string;
  path: string;
  description: string;
  sceneType?: string;
  /** The cache namespace of the pictures. */
  namespace: string;
}

const catalogues: Record<ProfileImageKind, Catalogue> = {
  avatar: {
    key: 'decor.default_avatars.v2',
    path: '/app/avatar/defaults',
    description: '获取头像装扮',
    namespace: 'default_avatar_pool',
  },
  profileCardCover: {
    key: 'decor_cover.profile_card.v2',
    path: '/app/decorCover/list',
    description: '获取资料卡背景',
    sceneType: 'profile_card',
    namespace: 'profile_cover_pool',
  },
  momentsCover: {
    key: 'decor_cover.moments.v2',
    path: '/app/decorCover/list',
    description: '获取社区背景',
    sceneType: 'moments',
    namespace: 'community_cover_pool',
  },
};

const ONE_DAY = 24 * 3_600_000;

/** Sorts by `sort` and then by id, so that the order is the same on all devices. */
const bySortAndId = (one: PresetImage, other: PresetImage) =>
  one.sort - other.sort || (one.id.padStart(20, '0') < other.id.padStart(20, '0') ? -1 : 1);

export const readPresetImages = (data: unknown): PresetImage[] =>
  readObjects(data, readPresetImage)
    .filter(({ url }) => isWebAddress(url))
    .sort(bySortAndId);

const readPresetImage = (json: JsonObject): PresetImage => ({
  id: textOf(json.id),
  url: textOf(json.url),
  ossId: textOr(json.ossId ?? json.oss_id, undefined),
  sort: readInt(json.sort, 0),
});

const readStored = (kind: ProfileImageKind): PresetImage[] | undefined => {
  const stored = globalCache.read(catalogues[kind].key);
  return Array.isArray(stored) ? readPresetImages(stored) : undefined;
};

const fetchImages = (kind: ProfileImageKind) => {
  const { path, description, sceneType } = catalogues[kind];
  return callApi('GET', path, description, { query: { sceneType }, read: readPresetImages });
};

/** The preset avatars and covers, cached for a day. */
class ImageCatalogue {
  private readonly known = observable.map<ProfileImageKind, readonly PresetImage[]>({}, { deep: false });
  private readonly scope = new SessionScope();

  /** Undefined until loaded. */
  imagesOf(kind: ProfileImageKind): readonly PresetImage[] | undefined {
    return this.known.get(kind) ?? readStored(kind);
  }

  /** Loads the list at most once a day. */
  async load(kind: ProfileImageKind): Promise<void> {
    const stored = readStored(kind);
    if (stored) {
      if (!this.known.has(kind)) this.known.set(kind, stored);
      return;
    }
    await this.scope.load(
      kind,
      () => fetchImages(kind),
      (images) => {
        globalCache.keep(catalogues[kind].key, images, ONE_DAY);
        this.known.set(kind, images);
      },
    );
  }

  /** Like `load`, for pages that don't need the list at once. Never fails. */
  async prepare(kind: ProfileImageKind): Promise<void> {
    await this.load(kind).catch(() => undefined);
  }

  /** The cover for users without one of their own. Always the same for a user. */
  defaultCoverOf(userId: string): PresetImage | undefined {
    return pickDefaultCover(this.imagesOf('profileCardCover') ?? [], userId);
  }
}

export const imageCatalogue = new ImageCatalogue();

export function pickDefaultCover(pool: readonly PresetImage[], userId: string): PresetImage | undefined {
  let hash = 0;
  for (let index = 0; index < userId.length; index++) hash = (hash * 31 + userId.charCodeAt(index)) % 2 ** 29;
  return [...pool].sort(bySortAndId)[hash % pool.length];
}

/** The props of a `NetworkImageView` for a preset. */
export const presetPicture = (kind: ProfileImageKind, { url, ossId }: PresetImage) => ({
  url,
  namespace: catalogues[kind].namespace,
  cacheKey: ossId,
});
