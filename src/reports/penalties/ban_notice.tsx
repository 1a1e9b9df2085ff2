import { pages } from '@/app/navigation/pages';
import { backendNow } from '@/core/values/backend_time';
import { type JsonObject, readInt, textOf } from '@/core/values/readers';
import { formatDateTime, readServerTime } from '@/core/values/times';
import { Tappable } from '@/ui_kit/basics/tappable';
import { push } from '@/ui_kit/navigation';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import ChevronIcon from '~icons/ic/round-chevron-right';
import RulesIcon from '~icons/ic/round-gavel';
import { FactList } from '../fact_list';
import { type ViolationNotice, type ViolationScope, violationScopeOf } from './violation_notice';
import {
  ACCOUNT_FEATURES,
  formatBanDuration,
  NO_REASON,
  violationLabels,
  violationReasonText,
} from './violation_texts';

/** The notice about the user's own penalty. */
interface BanNotice {
  scope: ViolationScope;
  reason: string;
  /** The restricted community features. */
  restrictedFeatures: string;
  duration: string;
  startTime: Date | undefined;
  expireTime: Date | undefined;
  isLifted: boolean;
}

const communityFeatures = { banPost: '发布动态', banLike: '点赞', banComment: '评论' };

/** Undefined if the notice has neither a scope nor a reason. */
export function readBanNotice(json: JsonObject): BanNotice | undefined {
  const reason = textOf(json.reason);
  if (!textOf(json.scope) && !reason) return undefined;
  const features = Object.entries(communityFeatures).filter(([key]) => textOf(json[key]) === '1');
  const expireSeconds = readInt(json.expireTime, undefined);
  return {
    scope: violationScopeOf(json.scope),
    reason: reason || NO_REASON,
    restrictedFeatures: features.map(([, name]) => name).join('、'),
    duration: textOf(json.duration),
    startTime: readServerTime(json.startTime),
    expireTime: expireSeconds ? new Date(expireSeconds * 1000) : undefined,
    isLifted: false,
  };
}

export const banNoticeFrom = (notice: ViolationNotice): BanNotice => ({
  scope: notice.scope,
  reason: violationReasonText(notice),
  restrictedFeatures: '',
  duration: notice.banDurationCode,
  startTime: notice.banStartTime,
  expireTime: notice.banExpireTime,
  isLifted: notice.displayStatus === 'EXPIRED',
});

export function moderationStatus({ isLifted, duration, expireTime }: BanNotice): string {
  if (isLifted) return '已解除';
  if (duration === 'forever') return '永久限制（不会自动解除）';
  return expireTime && expireTime.getTime() < backendNow()
    ? '已到期（即将自动解除）'
    : '限制中（到期自动解除）';
}

function periodText({ duration, expireTime }: BanNotice): string {
  const text = formatBanDuration(duration);
  if (duration === 'forever') return `${text}（不会自动解除）`;
  return expireTime ? `${text} · 至 ${formatDateTime(expireTime)}` : text;
}

export function showBanNotice(notice: BanNotice): Promise<void> {
  const { scope, reason, startTime, restrictedFeatures } = notice;
  const labels = violationLabels[scope];
  return showContentSheet({
    title: labels.scope,
    subtitle: moderationStatus(notice),
    body: (close) => (
      <>
        <FactList
          facts={[
            ['处理类型', labels.scope],
            ['受限功能', scope === 'account' ? ACCOUNT_FEATURES : restrictedFeatures],
            ['处理理由', reason],
            [labels.time, formatDateTime(startTime, '--')],
            [labels.term, periodText(notice)],
          ]}
        />
        <Tappable
          onTap={() => {
            close();
            void push(pages.legalDocument, { documentKey: 'user_agreement', title: '用户协议' });
          }}
          className="mt-6 flex w-full items-center gap-8 py-12 text-start text-13 font-bold text-accent"
        >
          <RulesIcon className="size-18 shrink-0" />
          <span className="min-w-0 flex-1">查看违反的协议与社区规范</span>
          <ChevronIcon className="size-18 shrink-0 rtl:-scale-x-100" />
        </Tappable>
      </>
    ),
  });
}
