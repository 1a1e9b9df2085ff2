import { callApi, type PagedRows } from '@/core/network';
import { type Moment, readMoment } from './moment';

/** The posts of one person, the latest first. */
export const searchUserMoments = (
  publicUserId: string,
  pageSize: number,
  pageNum = 1,
): Promise<PagedRows<Moment>> =>
  callApi('GET', '/app/community/search', '搜索用户动态', {
    query: { userId: publicUserId.trim(), pageNum, pageSize },
    readRow: readMoment,
  });
