import { observer } from 'mobx-react-lite';
import { Fragment } from 'react';
import { formatDateTime } from '@/core/values/times';
import { serviceTypeShortLabel } from '@/games/service_types';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import UnavailableIcon from '~icons/ic/round-event-busy';
import PendingIcon from '~icons/ic/round-hourglass-top';
import AboutIcon from '~icons/ic/round-info';
import WayIcon from '~icons/ic/round-route';
import {
  type Badge,
  canApply,
  isHeld,
  isPhotoBadge,
  isWearable,
  isWorn,
  type RankCredential,
  serviceLimitText,
  validityText,
} from '../badge_records';
import { BadgeCard } from './badge_card';
import { BadgeDetailScreen } from './badge_detail_screen';
import { BadgeIcon, badgeColor } from './badge_icon';
import { BadgeStateChip } from './badge_state_chip';

const RULES_APPLY = '以平台最新规则为准';

const waysToGet: Record<Badge['acquisitionMode'], string> = {
  auto: '满足平台规则后自动点亮，无需提交申请。',
  manual: '由平台根据认证或运营规则授予。',
  apply: '提交资料后，由平台审核并授予。',
  hybrid: '可提交资料申请，也可能在满足条件后自动点亮。',
  unknown: `${RULES_APPLY}。`,
};

/** Closes with true if the badge was changed. */
export const BadgeDetailPage: PageView<{ badge: Badge }, boolean> = observer(({ badge: opened, close }) => {
  const screen = useScreen((scope) => new BadgeDetailScreen(scope, opened, close));
  const { badge } = screen;
  const { userDescription, userSummary, obtainDescription, acquisitionMode } = badge;
  return (
    <PageFrame
      title="勋章详情"
      className="flex flex-col gap-12 scroll-y px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+28px)] *:shrink-0"
    >
      <BadgeHero badge={badge} />
      <BadgeCard icon={AboutIcon} title="关于这枚勋章">
        <Explanation text={userDescription || userSummary || RULES_APPLY} />
      </BadgeCard>
      <BadgeCard icon={WayIcon} title="获得条件">
        <Explanation text={obtainDescription || waysToGet[acquisitionMode]} />
      </BadgeCard>
      <BadgeFacts badge={badge} />
      {badge.rankCredentials.length > 0 && <RankCredentials credentials={badge.rankCredentials} />}
      {badge.pendingApplicationId && <PendingBanner applicationId={badge.pendingApplicationId} />}
      {badge.refusal !== undefined && !badge.pendingApplicationId && (
        <BadgeCard icon={UnavailableIcon} title="上次申请未通过">
          <Explanation text={badge.refusal || '平台没有说明原因'} />
        </BadgeCard>
      )}
      {badge.ineligibleReason && !isHeld(badge) && !badge.pendingApplicationId && (
        <BadgeCard icon={UnavailableIcon} title="暂不可申请">
          <Explanation text={badge.ineligibleReason} />
        </BadgeCard>
      )}
      <div className="pt-8">
        <BadgeAction screen={screen} />
      </div>
    </PageFrame>
  );
});

const Explanation = ({ text }: { text: string }) => (
  <p className="text-13 leading-[1.6] wrap-anywhere whitespace-pre-line text-secondary">{text}</p>
);

function BadgeHero({ badge }: { badge: Badge }) {
  const { badgeName, userSummary, earnedMessage, themeColor } = badge;
  const isLit = isHeld(badge);
  return (
    <section
      style={{ color: badgeColor(themeColor) }}
      className="flex flex-col items-center rounded-28 border border-current/25 bg-linear-to-br from-current/14 to-surface px-20 pt-24 pb-20 text-center dark:from-current/24"
    >
      <BadgeIcon badge={badge} size={116} dimmed={!isLit} />
      <h2 className="mt-14 text-22 font-black wrap-anywhere text-primary">{badgeName}</h2>
      {userSummary && (
        <p className="mt-7 text-13 leading-normal wrap-anywhere text-secondary">{userSummary}</p>
      )}
      <div className="mt-13 flex">
        <BadgeStateChip badge={badge} />
      </div>
      {isLit && earnedMessage && <p className="mt-14 text-12 font-bold wrap-anywhere">{earnedMessage}</p>}
    </section>
  );
}

function BadgeFacts({ badge }: { badge: Badge }) {
  const isLit = isHeld(badge);
  const facts = {
    服务限制: serviceLimitText(badge),
    认证信息: badge.credentialLabel,
    有效期: validityText(badge),
    获得时间: isLit ? formatDateTime(badge.obtainedTime, '—') : '尚未获得',
    到期时间: isLit ? formatDateTime(badge.expireTime, '—') : '—',
  };
  return (
    <BadgeCard>
      <dl className="-my-6 divide-y text-13">
        {Object.entries(facts).map(
          ([label, value]) =>
            value && (
              <div key={label} className="flex items-baseline gap-12 py-10">
                <dt className="shrink-0 text-secondary">{label}</dt>
                <dd className="min-w-0 flex-1 text-right font-bold wrap-anywhere tabular-nums">{value}</dd>
              </div>
            ),
        )}
      </dl>
    </BadgeCard>
  );
}

const RankCredentials = ({ credentials }: { credentials: readonly RankCredential[] }) => (
  <BadgeCard title="已认证段位">
    {credentials.map(({ rankLabel, serviceType }, index) => (
      <Fragment key={index}>
        {index > 0 && <hr />}
        <p className="flex gap-12 py-8 text-13">
          <span className="min-w-0 flex-1 wrap-anywhere">{rankLabel}</span>
          <span className="shrink-0 font-bold text-accent">{serviceTypeShortLabel(serviceType, '陪')}</span>
        </p>
      </Fragment>
    ))}
  </BadgeCard>
);

const PendingBanner = ({ applicationId }: { applicationId: string }) => (
  <BadgeCard>
    <div className="flex items-center gap-12">
      <span className="flex size-40 shrink-0 items-center justify-center rounded-full bg-warning/12 text-warning">
        <PendingIcon className="size-20" />
      </span>
      <div className="min-w-0">
        <h2 className="text-14 font-bold">申请正在审核</h2>
        <p className="mt-2 text-12 wrap-anywhere text-secondary">申请编号 {applicationId} · 可在下方取消</p>
      </div>
    </div>
  </BadgeCard>
);

/** The available action for the badge, if any. */
const BadgeAction = observer(({ screen }: { screen: BadgeDetailScreen }) => {
  const { badge, isBusy, openApplication } = screen;
  if (badge.pendingApplicationId) {
    return <WarningButton label="取消申请" busy={isBusy} onPressed={screen.cancelApplication} />;
  }
  if (isWearable(badge)) return <WearAction screen={screen} />;
  if (canApply(badge)) {
    const label = isPhotoBadge(badge) && isHeld(badge) ? '管理认证照片' : '申请这枚勋章';
    return <GradientPrimaryButton flat label={label} onPressed={openApplication} />;
  }
  if (badge.requiresServiceType && !isHeld(badge)) return <GradientPrimaryButton flat label="暂不可申请" />;
  return null;
});

const WearAction = observer(({ screen }: { screen: BadgeDetailScreen }) => {
  const { badge, isBusy, toggleWorn } = screen;
  return (
    <>
      {isWorn(badge) ? (
        <WarningButton label="取消佩戴" busy={isBusy} onPressed={toggleWorn} />
      ) : (
        <GradientPrimaryButton flat label="佩戴" busy={isBusy} onPressed={toggleWorn} />
      )}
      <p className="mt-10 text-center text-11 text-secondary">
        最多佩戴 3 个，佩戴的勋章会展示在大神卡片、主页和收藏列表中；都不佩戴时自动展示。
      </p>
    </>
  );
});

interface WarningButtonProps {
  label: string;
  busy: boolean;
  onPressed: () => void;
}

/** A button for withdrawing or removing. */
const WarningButton = ({ label, busy, onPressed }: WarningButtonProps) => (
  <Tappable
    label={label}
    disabled={busy}
    onTap={onPressed}
    press="shrink"
    className="flex min-h-48 w-full items-center justify-center rounded-16 border border-danger/26 bg-danger/12 px-14 text-14 font-extrabold text-danger"
  >
    {busy ? <LoadingIndicator className="text-danger" /> : label}
  </Tappable>
);
