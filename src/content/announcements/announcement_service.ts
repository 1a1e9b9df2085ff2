import { callApi, requireJsonObject } from '@/core/network';
import { globalCache } from '@/core/storage/cache_store';
import { platformName } from '@/platform/device';
import { readAnnouncementDetail, readAnnouncementList, readBannerList } from './announcement';

const DAY = 86_400_000;

interface Source<T> {
  path: string;
  /** Where the device keeps a copy for a day. */
  key: string;
  description: string;
  read: (data: unknown) => T;
}

/** Something that everybody may read, signed in or not. */
const published = <T>({ path, key, description, read }: Source<T>) => ({
  /** The copy of the last time, to be shown until the fresh one arrives. */
  cached(): T | undefined {
    try {
      return read(globalCache.read(key));
    } catch {
      return undefined;
    }
  },
  async fetch(): Promise<T> {
    const query = { platform: platformName() };
    const content = await callApi('GET', path, description, { query, withAuth: false, read });
    globalCache.keep(key, content, DAY);
    return content;
  },
});

export const announcementService = {
  list: published({
    path: '/app/announcement/list',
    key: 'announcement_list',
    description: '获取公告',
    read: readAnnouncementList,
  }),
  banners: published({
    path: '/app/announcement/banner',
    key: 'announcement_banner',
    description: '获取公告横幅',
    read: readBannerList,
  }),
  detail: (id: string) =>
    published({
      path: `/app/announcement/${encodeURIComponent(id)}`,
      key: `announcement_detail_${id}`,
      description: '获取公告详情',
      read: (data) => readAnnouncementDetail(requireJsonObject(data, '公告详情格式异常')),
    }),
};

/** The announcement that pops up after the start, if there is one. */
export const fetchPopupAnnouncement = () =>
  callApi('GET', '/app/announcement/popup', '获取公告弹窗', {
    query: { platform: platformName() },
    read: (data) => {
      const json = requireJsonObject(data ?? {}, '公告弹窗格式异常');
      return Object.keys(json).length ? readAnnouncementDetail(json) : undefined;
    },
  });
