import { requireJsonList } from '@/core/network';
import { FormatError } from '@/core/values/errors';
import { readObjects } from '@/core/values/list_readers';
import { type JsonObject, textOf, textsIn } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';

/** A public message of the platform, such as new rules or an event. */
export interface AnnouncementSummary {
  id: string;
  title: string;
  publishTime: Date | undefined;
}

export interface AnnouncementDetail extends AnnouncementSummary {
  contentHtml: string;
}

/** A pinned announcement with a picture. */
export interface AnnouncementBanner {
  id: string;
  title: string;
  coverUrl: string;
}

export function readAnnouncementDetail(json: JsonObject): AnnouncementDetail {
  const contentHtml = textOf(json.contentHtml);
  if (!contentHtml) throw new FormatError('公告内容为空');
  return { ...readSummary(json), contentHtml };
}

/** Leaves out announcements without an id, which could not be opened. */
export const readAnnouncementList = (data: unknown): AnnouncementSummary[] =>
  readObjects(requireJsonList(data, '公告列表格式异常'), readSummary).filter(({ id }) => id);

/** Leaves out incomplete banners. */
export const readBannerList = (data: unknown): AnnouncementBanner[] =>
  readObjects(requireJsonList(data, '横幅列表格式异常'), (json) =>
    textsIn(json, 'id', 'title', 'coverUrl'),
  ).filter(({ id, title, coverUrl }) => id && title && coverUrl);

const readSummary = (json: JsonObject): AnnouncementSummary => ({
  ...textsIn(json, 'id', 'title'),
  publishTime: readServerTime(json.publishTime),
});
