import { callApi, requireJsonList, requireJsonObject } from '@/core/network';
import { readRelationProfile, type UserProfile } from './user_profile';

export type FollowListKind = 'following' | 'followers' | 'mutual';

export const fetchCloseFriends = (): Promise<UserProfile[]> =>
  callApi('GET', '/app/follow/care/users', '加载密友资料', { read: peopleOr('密友资料格式异常') });

/** Loads the relations to users by chat user id. At most 100 per request. */
export const fetchFollowOverlay = (imUserIds: readonly string[]): Promise<UserProfile[]> =>
  callApi('POST', '/app/follow/overlay', '补全关注用户资料', {
    ifLost: 'fail',
    body: { imUserIds },
    read: peopleOr('关注用户资料格式异常'),
  });

export const fetchUserPage = (list: FollowListKind | 'blacklist', pageNum: number, pageSize: number) =>
  callApi('GET', `/app/follow/${list}`, '加载用户列表', {
    query: { pageNum, pageSize },
    readRow: readRelationProfile,
  });

const peopleOr =
  (message: string) =>
  (data: unknown): UserProfile[] =>
    requireJsonList(data, message).map((row) => readRelationProfile(requireJsonObject(row, message)));
