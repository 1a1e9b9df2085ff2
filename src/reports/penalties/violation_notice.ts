import { callApi, requireJsonObject } from '@/core/network';
import { readObjects } from '@/core/values/list_readers';
import { type JsonObject, textOf, textsIn } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';

/** A ban of the account, or restrictions in the community. */
export type ViolationScope = 'account' | 'community';

/** A published penalty. The backend masks the names. */
export interface ViolationNotice {
  id: string;
  maskedUsername: string;
  maskedNickname: string;
  /** Can name the restricted features of a community penalty. */
  reasonLabel: string;
  reasonDetail: string;
  scope: ViolationScope;
  /** "forever", or days such as "7d". */
  banDurationCode: string;
  displayStatus: string;
  banStartTime: Date | undefined;
  banExpireTime: Date | undefined;
}

export const readViolationNotice = (json: JsonObject): ViolationNotice => ({
  ...textsIn(json, 'id', 'maskedUsername', 'maskedNickname', 'reasonLabel', 'reasonDetail'),
  ...textsIn(json, 'banDurationCode', 'displayStatus'),
  scope: violationScopeOf(json.scope),
  banStartTime: readServerTime(json.banStartTime),
  banExpireTime: readServerTime(json.banExpireTime),
});

export const violationScopeOf = (value: unknown): ViolationScope =>
  textOf(value).toUpperCase() === 'COMMUNITY' ? 'community' : 'account';

/** Newest first. */
export const loadViolationNotices = (limit: number): Promise<ViolationNotice[]> =>
  callApi('GET', '/app/report/blackroom', '获取小黑屋', {
    query: { limit },
    read: (data) => readObjects(data, readViolationNotice),
  });

export const loadViolationNotice = (id: string): Promise<ViolationNotice> =>
  callApi('GET', `/app/report/blackroom/${encodeURIComponent(id)}`, '获取小黑屋详情', {
    read: (data) => readViolationNotice(requireJsonObject(data, '小黑屋详情格式异常')),
  });
