import { observer } from 'mobx-react-lite';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import OtherIcon from '~icons/ic/round-auto-awesome';
import HeldIcon from '~icons/ic/round-check-circle';
import SkillIcon from '~icons/ic/round-military-tech';
import IdentityIcon from '~icons/ic/round-verified-user';
import { type Badge, type BadgeGroup, isHeld, isWorn } from '../badge_records';
import { BadgeCard } from './badge_card';
import { BadgeCentreScreen } from './badge_centre_screen';
import { BadgeIcon, badgeColor } from './badge_icon';
import { BadgeStateChip } from './badge_state_chip';

export const BadgeCentrePage: PageView = observer(() => {
  const screen = useScreen((scope) => new BadgeCentreScreen(scope));
  return (
    <PageFrame title="勋章中心" subtitle="记录每一次被认可">
      <BadgeCatalogue screen={screen} />
    </PageFrame>
  );
});

const groups: Record<BadgeGroup, { title: string; icon: Icon }> = {
  identity: { title: '身份认证', icon: IdentityIcon },
  skill: { title: '能力荣誉', icon: SkillIcon },
  other: { title: '更多勋章', icon: OtherIcon },
};

const BadgeCatalogue = observer(({ screen }: { screen: BadgeCentreScreen }) => {
  const { badges, failure, load, refresh } = screen;
  if (!badges) {
    return (
      <AwaitedView
        size={72}
        loadingText="正在整理勋章"
        failure={failure}
        failureTitle="勋章目录暂时不可用"
        onRetry={load}
      />
    );
  }
  const shownGroups = (Object.keys(groups) as BadgeGroup[]).filter((group) =>
    badges.some((badge) => badge.group === group),
  );
  return (
    <PullToRefreshList
      rows={shownGroups}
      keyOf={(group) => group}
      row={(group) => (
        <BadgeGroupSection
          group={group}
          badges={badges.filter((badge) => badge.group === group)}
          onOpen={screen.open}
        />
      )}
      gap={22}
      onRefresh={refresh}
      className="px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+30px)]"
    >
      <div className="pb-22">
        <BadgeSummary badges={badges} />
      </div>
    </PullToRefreshList>
  );
});

function BadgeSummary({ badges }: { badges: readonly Badge[] }) {
  const held = badges.filter(isHeld).length;
  const worn = badges.filter(isWorn).length;
  const share = badges.length ? held / badges.length : 0;
  return (
    <BadgeCard>
      <div className="flex items-center gap-16">
        <p className="flex shrink-0 items-baseline gap-6 text-12 text-secondary tabular-nums">
          已点亮
          <span>
            <span className="text-22 font-black text-primary">{held}</span>/{badges.length}
          </span>
        </p>
        <p className="min-w-0 flex-1 text-right text-11 text-secondary">
          {worn
            ? `已佩戴 ${worn}/3，展示在你的大神卡片和主页上`
            : '点开已获得的勋章可佩戴，最多 3 个；不佩戴时自动展示'}
        </p>
      </div>
      <div className="mt-12 h-7 overflow-hidden rounded-full bg-accent-tint">
        <div
          className="h-full rounded-full bg-accent transition-[width]"
          style={{ width: `${100 * share}%` }}
        />
      </div>
    </BadgeCard>
  );
}

interface BadgeGroupProps {
  group: BadgeGroup;
  badges: readonly Badge[];
  onOpen: (badge: Badge) => void;
}

function BadgeGroupSection({ group, badges, onOpen }: BadgeGroupProps) {
  const { title, icon: Drawing } = groups[group];
  return (
    <section>
      <h2 className="mb-10 flex items-center gap-8 text-15 font-extrabold">
        <Drawing className="size-18 text-accent" />
        {title}
      </h2>
      <div className="grid grid-cols-2 gap-10">
        {badges.map((badge) => (
          <BadgeTile key={badge.id} badge={badge} onTap={() => onOpen(badge)} />
        ))}
      </div>
    </section>
  );
}

function BadgeTile({ badge, onTap }: { badge: Badge; onTap: () => void }) {
  const { badgeName, shortName, userSummary, themeColor, pendingApplicationId } = badge;
  const isLit = isHeld(badge);
  return (
    <Tappable
      label={`${badgeName}，查看详情`}
      onTap={onTap}
      style={{ color: badgeColor(themeColor) }}
      className={`flex min-h-224 min-w-0 flex-col items-center rounded-[24px] border p-14 text-center ${
        isLit ? 'border-current/34 bg-current/8 dark:bg-current/13' : 'border-border bg-surface'
      }`}
    >
      <span className="relative">
        <BadgeIcon badge={badge} size={78} dimmed={!isLit && !pendingApplicationId} />
        {isLit && (
          <HeldIcon className="absolute right-0 bottom-0 size-20 rounded-full bg-surface text-success" />
        )}
      </span>
      <span className="mt-10 line-clamp-2 text-14 font-bold wrap-anywhere text-primary">
        {shortName || badgeName}
      </span>
      <span className="mt-6 mb-8 line-clamp-4 text-11 wrap-anywhere text-secondary">
        {userSummary || '查看获得方式'}
      </span>
      <span className="mt-auto flex">
        <BadgeStateChip badge={badge} />
      </span>
    </Tappable>
  );
}
