/*
 * Renders the cards that tell applicants where they stand: the application with its directions,
 * the adviser, the history of steps, and the notice shown when applying is closed. The cards
 * derive their text from props; chatting and fixing a problem are passed up through callbacks, and
 * the caller supplies the busy state. The one piece of local state is whether the history is
 * unfolded. Absent names and reasons fall back to fixed wording.
 */
import { useState } from 'react';
import type { StaffCapabilities } from '@/core/session/account_roles';
import { formatMonthDayTime } from '@/core/values/times';
import { serviceTypeShortLabel } from '@/games/service_types';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import { GameIcon } from '@/ui_kit/media/game_icon';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import StaffIcon from '~icons/ic/outline-admin-panel-settings';
import VerifiedIcon from '~icons/ic/outline-verified-user';
import MoreIcon from '~icons/ic/round-keyboard-arrow-down';
import LessIcon from '~icons/ic/round-keyboard-arrow-up';
import {
  applicationStatusInfo,
  canChatWithAdviser,
  isFinished,
  type OnboardingApplication,
  type OnboardingIntent,
  type OnboardingProgressEvent,
} from '../application';
import { SectionHeading, section } from './cards';

/** The state of an application and its directions. */
export function ApplicationProgressCard({ application }: { application: OnboardingApplication }) {
  // A refusal shows its own reason in place of the general description. If that reason is empty,
  // or the status is another one, the description stands.
  const { status, rejectReason, intents } = application;
  const { title, description, color } = applicationStatusInfo(status);
  return (
    <section aria-label="申请进度" className={section}>
      <div className="flex items-center gap-8">
        <span className="size-10 shrink-0 rounded-full" style={{ background: color }} />
        <h2 className="min-w-0 grow text-16 font-bold">{title}</h2>
        <span className="shrink-0 text-12 text-secondary">实时进度</span>
      </div>
      <p className="mt-10 text-14 text-secondary wrap-anywhere">
        {(status === 'REJECTED' && rejectReason) || description}
      </p>
      {intents.length > 0 && (
        <ul className="mt-14 flex flex-col gap-8">
          {intents.map((intent) => (
            <IntentRow
              key={`${intent.gameId}#${intent.serviceType}`}
              intent={intent}
              isInReview={!isFinished(application)}
            />
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * Statuses without an entry, such as PENDING, are handled by the `??` in IntentRow.
 */
const reviews: Record<string, [text: string, look: string]> = {
  APPROVED: ['已通过', 'text-tone tone-success'],
  REJECTED: ['未通过', 'text-tone tone-danger'],
};

interface IntentRowProps {
  intent: OnboardingIntent;
  /** False once the application was refused or withdrawn. */
  isInReview: boolean;
}

function IntentRow({ intent, isInReview }: IntentRowProps) {
  const { gameId, gameName, gameIconUrl, serviceType, zoneNames, reviewStatus } = intent;
  // `||` also replaces an empty name, which `??` would let through. The icon gets the same
  // fallback name as the text.
  const name = gameName || '未知游戏';
  // A PENDING direction reads 审核中 while the application is running. After a refusal or withdrawal
  // its label is blank, since it is no longer under review, while APPROVED and REJECTED keep their
  // labels.
  const [review, look] = reviews[reviewStatus] ?? [isInReview ? '审核中' : '', 'text-secondary'];
  return (
    <li className="flex items-center gap-10 rounded-[13px] border bg-page-background px-12 py-10">
      <GameIcon
        game={{ id: gameId, name, iconUrl: gameIconUrl, themeColor: 'var(--color-accent)' }}
        size={36}
        radius={11}
      />
      <span className="min-w-0 grow">
        <span className="block text-13 font-bold wrap-anywhere">
          {name} · {serviceTypeShortLabel(serviceType)}
        </span>
        {zoneNames.length > 0 && (
          <span className="mt-2 block text-11 text-secondary">区服：{zoneNames.join('、')}</span>
        )}
      </span>
      <span className={`shrink-0 text-11 font-bold ${look}`}>{review}</span>
    </li>
  );
}

interface AdviserCardProps {
  application: OnboardingApplication;
  /**
   * While true, the button is disabled and shows loading dots instead of its label.
   */
  busy: boolean;
  onChat: () => void;
}

export function OnboardingAdviserCard({ application, busy, onChat }: AdviserCardProps) {
  // The avatar's `id` is the first non-empty one of imUserId, publicUserId and avatar, so an
  // adviser without an imUserId can still have one.
  const { nickname, avatar, imUserId, publicUserId } = application.adviser;
  // Decides two things together. If true, the card shows the public ID, or a dash if that is
  // empty, and the chat button. If false, it shows a general sentence and no button, so onChat
  // cannot be reached.
  const canChat = canChatWithAdviser(application);
  return (
    <section aria-label="入驻顾问" className={`flex items-center gap-12 ${section}`}>
      <InitialAvatar
        id={imUserId || publicUserId || avatar}
        name={nickname}
        url={avatar}
        size={50}
        emptyLetter="客"
      />
      <div className="min-w-0 grow">
        <p className="flex flex-wrap items-center gap-x-6 gap-y-2">
          <span className="max-w-full truncate text-16 font-bold">{nickname || '入驻顾问'}</span>
          <span className="shrink-0 rounded-6 bg-accent-tint px-7 py-3 text-10 font-bold text-accent">
            专属入驻顾问
          </span>
        </p>
        <p className="mt-4 text-12 text-secondary">
          {canChat ? `ID：${publicUserId || '-'}` : '专属顾问将为你提供入驻服务'}
        </p>
      </div>
      {canChat && (
        <Tappable
          label="去沟通"
          disabled={busy}
          onTap={onChat}
          className="tap flex min-h-36 min-w-66 shrink-0 items-center justify-center rounded-[13px] bg-accent px-14 text-13 font-bold text-on-accent"
        >
          {busy ? <LoadingIndicator className="text-white" dotSize={4} /> : '去沟通'}
        </Tappable>
      )}
    </section>
  );
}

/** The steps so far, newest last. */
export function ProgressHistorySection({ events }: { events: readonly OnboardingProgressEvent[] }) {
  // Belongs to the mounted section, so the history is folded again after a remount.
  const [isExpanded, setExpanded] = useState(false);
  // Three events are the shortest list that folds. With two, the folded and the full list would be
  // the same.
  const canFold = events.length > 2;
  // The newest events are at the end, so slice(-2) keeps the latest two. Row keys are positions in
  // the full list: with 5 events, the folded rows get 5 - 2 + 0 = 3 and 4, the same keys as when
  // unfolded, so React keeps those rows when the user toggles. Plain indexes would give them to
  // other events.
  const shown = canFold && !isExpanded ? events.slice(-2) : events;
  // The capital letter is needed: JSX takes a lowercase tag for an HTML element.
  const Drawing = isExpanded ? LessIcon : MoreIcon;
  return (
    <section className={section}>
      <SectionHeading title="进度记录" subtitle="关键操作实时留痕" />
      <ol className="mt-14 flex flex-col gap-13">
        {shown.map(({ content, toStatus, createTime }, index) => (
          <li key={events.length - shown.length + index} className="flex gap-10">
            <span
              className={`mt-6 size-8 shrink-0 rounded-full ${
                index === shown.length - 1 ? 'bg-accent' : 'bg-(--text-color-tertiary)'
              }`}
            />
            <span className="min-w-0">
              <span className="block text-13 font-semibold wrap-anywhere">
                {content || applicationStatusInfo(toStatus).title}
              </span>
              {createTime && (
                <span className="mt-3 block text-11 text-secondary tabular-nums">
                  {formatMonthDayTime(createTime)}
                </span>
              )}
            </span>
          </li>
        ))}
      </ol>
      {canFold && (
        <Tappable
          aria-expanded={isExpanded}
          onTap={() => setExpanded(!isExpanded)}
          className="tap mt-12 -mb-4 flex w-full items-center justify-center gap-2 py-4 text-12 font-bold text-accent"
        >
          {isExpanded ? '收起' : `查看全部 ${events.length} 条记录`}
          <Drawing className="size-16" />
        </Tappable>
      )}
    </section>
  );
}

interface NoticeText {
  title: string;
  text: string;
  /**
   * Without a label the card has no button, so it is set just for the cases that the user can
   * resolve.
   */
  fixLabel?: string;
}

/**
 * Picks the text for the first case that matches, so the order of the checks is part of the rule.
 */
function noticeOf(capabilities: StaffCapabilities | undefined): NoticeText {
  // Capabilities that are not loaded must not be read as a failed check, so this comes first and
  // offers no fix.
  if (!capabilities) {
    return {
      title: '申请资格暂时无法确认',
      text: '为避免资格判断错误，暂时关闭提交。请检查服务后下拉刷新。',
    };
  }
  // Stands before the wallet and identity checks: a staff account that also lacks those would
  // otherwise be sent to a fix that leaves it blocked.
  if (capabilities.staff) {
    return {
      title: '客服账号不可申请大神',
      text: '平台客服与大神身份必须隔离，当前账号不能提交或重新提交大神申请。',
    };
  }
  // Applies to verified users. Someone with neither a verified identity nor an active wallet falls
  // through and is asked for the identity first.
  if (capabilities.realNameVerified && !capabilities.walletActive) {
    return {
      title: '钱包当前不可用',
      text: '大神结算依赖正常钱包，请先完成钱包开通或处理冻结状态。',
      fixLabel: '去处理钱包',
    };
  }
  // A verified user arrives here just when the wallet is active too, and then gets no button.
  return {
    title: '完成实名认证后申请',
    text: '实名认证审核通过后，才能选择游戏与服务方向并提交申请。',
    fixLabel: capabilities.realNameVerified ? undefined : '去完成实名认证',
  };
}

interface EligibilityNoticeProps {
  capabilities: StaffCapabilities | undefined;
  busy: boolean;
  /**
   * Called without an argument for both the wallet and the identity button, so the caller has to
   * work out from the capabilities which of the two was shown.
   */
  onFix: () => void;
}

/** Replaces the selection while the user may not apply. */
export function EligibilityNoticeCard({ capabilities, busy, onFix }: EligibilityNoticeProps) {
  const { title, text, fixLabel } = noticeOf(capabilities);
  // Staff accounts get their own icon and the danger colour. Undefined capabilities take the
  // normal look through the optional chaining.
  const Drawing = capabilities?.staff ? StaffIcon : VerifiedIcon;
  return (
    <section className={section}>
      <div className={`flex items-center gap-11 ${capabilities?.staff ? 'text-danger' : 'text-accent'}`}>
        <span className="flex size-42 shrink-0 items-center justify-center rounded-14 bg-current/11">
          <Drawing className="size-22" />
        </span>
        <div className="min-w-0">
          <h2 className="text-15 font-black text-primary">{title}</h2>
          <p className="mt-3 text-12 text-secondary">
            {capabilities?.providerApplicationBlockReason ?? '资格服务暂时不可用'}
          </p>
        </div>
      </div>
      <p className="mt-12 text-12 text-secondary">{text}</p>
      {fixLabel && (
        <div className="mt-14">
          <PrimaryActionButton label={fixLabel} busy={busy} onPressed={onFix} />
        </div>
      )}
    </section>
  );
}
