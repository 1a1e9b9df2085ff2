import { isJsonObject, type JsonObject, readInt, textOf, textOr } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';

/** Why the app is locked. */
export type YouthLockReason = 'none' | 'dailyLimit' | 'curfew';

/** The youth mode status of the signed-in user. The backend decides on the clock and the rules. */
export interface YouthModeStatus {
  enabled: boolean;
  /** Switched on because the user is a minor. They cannot turn it off. */
  forced: boolean;
  passwordSet: boolean;
  /** The app may offer youth mode once a day. */
  promptEnabled: boolean;
  dailyMinutes: number;
  usedSeconds: number;
  remainingSeconds: number;
  /** "HH:mm", like `curfewEnd`. */
  curfewStart: string;
  curfewEnd: string;
  lockReason: YouthLockReason;
  resetCooldownHours: number;
  /** When a requested reset will remove the guardian password. */
  resetEffectiveTime: Date | undefined;
}

const LOCK_REASONS: Record<string, YouthLockReason> = { DAILY_LIMIT: 'dailyLimit', CURFEW: 'curfew' };

export const readYouthModeStatus = (json: JsonObject): YouthModeStatus => ({
  enabled: json.enabled === true,
  forced: json.forced === true,
  passwordSet: json.passwordSet === true,
  promptEnabled: json.promptEnabled === true,
  dailyMinutes: readInt(json.dailyMinutes, 40),
  usedSeconds: readInt(json.usedSeconds, 0),
  remainingSeconds: readInt(json.remainingSeconds, 0),
  curfewStart: textOr(json.curfewStart, '22:00'),
  curfewEnd: textOr(json.curfewEnd, '06:00'),
  lockReason: LOCK_REASONS[textOf(json.lockReason)] ?? 'none',
  resetCooldownHours: readInt(json.resetCooldownHours, 24),
  resetEffectiveTime: readServerTime(json.resetEffectiveTime),
});

/** Reads the status from the device's storage. */
export const readStoredStatus = (stored: unknown): YouthModeStatus | undefined =>
  isJsonObject(stored)
    ? { ...readYouthModeStatus(stored), lockReason: stored.lockReason as YouthLockReason }
    : undefined;

/** The rules of youth mode, one per line. */
export function youthModeRuleLines({ dailyMinutes, curfewStart, curfewEnd, forced }: YouthModeStatus) {
  const curfew = curfewStart === curfewEnd ? '' : `，${curfewStart}–${curfewEnd} 无法使用`;
  const rules = [
    `每天最多使用 ${dailyMinutes} 分钟${curfew}`,
    '社区只展示精选内容，不能发布动态、评论、关注或搜索用户',
    '私聊仅限互相关注的好友和订单服务对象，不能和陌生人私聊',
    '不能充值、送礼、发红包转账、开通权益或购买靓号',
    '不能下单、接单、申请成为大神，也不能使用短视频和小程序',
  ];
  return forced ? [...rules, '未满 18 周岁不能提现'] : rules;
}
