import { published } from '@/content/published';
import { callApi, requireJsonObject } from '@/core/network';
import { platformName } from '@/platform/device';
import { readAnnouncementDetail, readAnnouncementList, readBannerList } from './announcement';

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

/** Returns the announcement to show after the start, if there is one. */
export const fetchPopupAnnouncement = () =>
  callApi('GET', '/app/announcement/popup', '获取公告弹窗', {
    query: { platform: platformName() },
    read: (data) => {
      const json = requireJsonObject(data ?? {}, '公告弹窗格式异常');
      return Object.keys(json).length ? readAnnouncementDetail(json) : undefined;
    },
  });
