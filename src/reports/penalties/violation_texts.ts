import type { ViolationNotice, ViolationScope } from './violation_notice';

export const NO_REASON = '违反平台规范';
const COMMUNITY_PREFIX = '社区功能限制：';

/** The labels of a penalty, by its kind. */
export const violationLabels: Record<
  ViolationScope,
  { scope: string; reason: string; time: string; term: string }
> = {
  account: { scope: '账号封禁', reason: '封禁理由', time: '封禁时间', term: '封禁期限' },
  community: { scope: '社区功能限制', reason: '限制理由', time: '限制时间', term: '限制期限' },
};

export const ACCOUNT_FEATURES = '登录、大神主页展示、接单';

export const restrictedFeaturesText = ({ scope, reasonLabel }: ViolationNotice): string =>
  scope === 'account'
    ? ACCOUNT_FEATURES
    : (reasonLabel.startsWith(COMMUNITY_PREFIX)
        ? reasonLabel.slice(COMMUNITY_PREFIX.length)
        : reasonLabel
      ).trim();

export const violationReasonText = ({ reasonDetail, reasonLabel }: ViolationNotice): string =>
  reasonDetail || reasonLabel || NO_REASON;

/** Reads "forever" and days such as "7d". Other texts stay as they are. */
export function formatBanDuration(code: string): string {
  if (code === 'forever') return '永久';
  return code.endsWith('d') ? `${code.slice(0, -1)} 天` : code || '--';
}
