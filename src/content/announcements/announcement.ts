import { callApi, requireJsonObject } from '@/core/network';
import { FormatError } from '@/core/values/errors';
import { type JsonObject, textOf } from '@/core/values/readers';
import { parseDateTime } from '@/core/values/times';
import { platformName } from '@/platform/device';

/** What the platform tells everybody: new rules, events, important notices. */
export interface AnnouncementDetail {
  id: string;
  title: string;
  contentHtml: string;
  publishTime: Date | undefined;
}

export function readAnnouncementDetail(json: JsonObject): AnnouncementDetail {
  const contentHtml = textOf(json.contentHtml);
  if (!contentHtml) throw new FormatError('公告内容为空');
  return {
    id: textOf(json.id),
    title: textOf(json.title),
    contentHtml,
    publishTime: parseDateTime(json.publishTime),
  };
}

/** The announcement that pops up after the start, if there is one. */
export const fetchPopupAnnouncement = () =>
  callApi('GET', '/app/announcement/popup', '获取公告弹窗', {
    query: { platform: platformName() },
    read: (data) => {
      const json = requireJsonObject(data ?? {}, '公告弹窗格式异常');
      return Object.keys(json).length ? readAnnouncementDetail(json) : undefined;
    },
  });
