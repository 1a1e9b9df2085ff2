import { callApi, requireJsonObject } from '@/core/network';
import { readObjects } from '@/core/values/list_readers';
import { type JsonObject, textOf, textsIn } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';

/** What a penalty takes away: the whole account, or what its owner can do in the community. */
export type ViolationScope = 'account' | 'community';

/** A penalty that the platform makes public. Names come masked. */
export interface ViolationNotice {
  id: string;
  maskedUsername: string;
  maskedNickname: string;
  /** Of a community penalty it may name what is restricted. */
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

/** The latest first. */
export const loadViolationNotices = (limit: number): Promise<ViolationNotice[]> =>
  callApi('GET', '/app/report/blackroom', '获取小黑屋', {
    query: { limit },
    read: (data) => readObjects(data, readViolationNotice),
  });

export const loadViolationNotice = (id: string): Promise<ViolationNotice> =>
  callApi('GET', `/app/report/blackroom/${encodeURIComponent(id)}`, '获取小黑屋详情', {
    read: (data) => readViolationNotice(requireJsonObject(data, '小黑屋详情格式异常')),
  });
