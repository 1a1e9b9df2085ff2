import { observable } from 'mobx';
import { callApi } from '@/core/network';
import { SessionScope } from '@/core/session/session_scope';
import { globalCache } from '@/core/storage/cache_store';
import { readObjects } from '@/core/values/list_readers';
import { isWebAddress, type JsonObject, readInt, textOf, textOr } from '@/core/values/readers';
import type { ProfileImageKind, ProfilePicture } from './own_profile';

/** A picture that the platform offers for profiles. */
export interface PresetImage extends ProfilePicture {
  id: string;
  url: string;
  sort: number;
}

interface Catalogue {
  /** In the cache of the device. */
  key: string;
  path: string;
  description: string;
  sceneType?: string;
  /** Where the device keeps its pictures. */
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

/** By their place, and by their number where that is the same, so that all devices agree. */
const byPlace = (one: PresetImage, other: PresetImage) =>
  one.sort - other.sort || (one.id.padStart(20, '0') < other.id.padStart(20, '0') ? -1 : 1);

export const readPresetImages = (data: unknown): PresetImage[] =>
  readObjects(data, readPresetImage)
    .filter(({ url }) => isWebAddress(url))
    .sort(byPlace);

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

/** The avatars and covers to choose from. The device keeps them for a day, so they are there at once. */
class ImageCatalogue {
  private readonly known = observable.map<ProfileImageKind, readonly PresetImage[]>({}, { deep: false });
  private readonly scope = new SessionScope(() => undefined);

  /** None before the first answer. */
  imagesOf(kind: ProfileImageKind): readonly PresetImage[] | undefined {
    return this.known.get(kind) ?? readStored(kind);
  }

  /** Asks the backend once a day. */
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

  /** The same, for pages that can do without until it comes. */
  async prepare(kind: ProfileImageKind): Promise<void> {
    await this.load(kind).catch(() => undefined);
  }

  /** The cover of somebody who has chosen none: always the same one. */
  defaultCoverOf(userId: string): PresetImage | undefined {
    return pickDefaultCover(this.imagesOf('profileCardCover') ?? [], userId);
  }
}

export const imageCatalogue = new ImageCatalogue();

export function pickDefaultCover(pool: readonly PresetImage[], userId: string): PresetImage | undefined {
  let hash = 0;
  for (let index = 0; index < userId.length; index++) hash = (hash * 31 + userId.charCodeAt(index)) % 2 ** 29;
  return [...pool].sort(byPlace)[hash % pool.length];
}

/** One of them, for a `NetworkImageView`. */
export const presetPicture = (kind: ProfileImageKind, { url, ossId }: PresetImage) => ({
  url,
  namespace: catalogues[kind].namespace,
  cacheKey: ossId,
});
