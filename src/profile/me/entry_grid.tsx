import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import { openMemberBenefits, openPremiumIdShop } from '@/member/open_member_pages';
import { IconTile } from '@/ui_kit/basics/icon_tile';
import { Tappable } from '@/ui_kit/basics/tappable';
import { push } from '@/ui_kit/navigation';
import type { Icon } from '@/ui_kit/theme/icon';
import { youthModeGate } from '@/youth_mode/youth_mode_gate';
import ReferralIcon from '~icons/ic/outline-campaign';
import StickerIcon from '~icons/ic/outline-emoji-emotions';
import FeedbackIcon from '~icons/ic/outline-feedback';
import ReportIcon from '~icons/ic/outline-flag';
import DecorIcon from '~icons/ic/outline-palette';
import MiniProgramIcon from '~icons/ic/outline-widgets';
import BenefitIcon from '~icons/ic/outline-workspace-premium';
import BindIcon from '~icons/ic/round-link';
import NumberIcon from '~icons/ic/round-tag';
import LevelIcon from '~icons/ic/round-trending-up';
import { MeCard } from './me_card';
import type { MeScreen } from './me_screen';

interface Entry {
  icon: Icon;
  color: string;
  label: string;
  badge?: string;
  onTap: () => void;
}

const TEAL = '#14b8a6';

const openMiniPrograms = () => {
  if (!youthModeGate('打开小程序')) void push(pages.miniPrograms);
};

function entriesOf(screen: MeScreen): Entry[] {
  const { facts, provider, isStaff, profile } = screen;
  const bind: Entry = {
    icon: BindIcon,
    color: 'var(--color-info)',
    label: '绑定订单',
    onTap: () => push(pages.bindExternalOrder),
  };
  const referral: Entry = {
    icon: ReferralIcon,
    color: 'var(--color-coaching)',
    label: '推荐官',
    onTap: () => push(pages.referral),
  };
  const entries: (Entry | false | undefined)[] = [
    { icon: DecorIcon, color: 'var(--color-companion)', label: '装扮', onTap: () => push(pages.decor) },
    { icon: LevelIcon, color: 'var(--color-accent)', label: '等级', onTap: () => push(pages.accountLevel) },
    isStaff || provider?.isActive ? referral : bind,
    facts.premiumStoreEnabled && {
      icon: NumberIcon,
      color: 'var(--color-warning)',
      label: '靓号',
      badge: profile?.isPremiumId ? '已拥有' : undefined,
      onTap: openPremiumIdShop,
    },
    screen.isProvider && {
      icon: BenefitIcon,
      color: 'var(--color-accent)',
      label: '权益',
      onTap: openMemberBenefits,
    },
    {
      icon: StickerIcon,
      color: 'var(--color-warning)',
      label: '表情',
      onTap: () => push(pages.stickerStore),
    },
    {
      icon: MiniProgramIcon,
      color: TEAL,
      label: '小程序',
      onTap: openMiniPrograms,
    },
    { icon: ReportIcon, color: 'var(--color-danger)', label: '我的举报', onTap: () => push(pages.myReports) },
    facts.feedbackEnabled && {
      icon: FeedbackIcon,
      color: 'var(--color-info)',
      label: '反馈',
      onTap: () => push(pages.feedback),
    },
  ];
  return entries.filter((entry) => Boolean(entry)) as Entry[];
}

export const MeEntryGrid = observer(({ screen }: { screen: MeScreen }) => (
  <MeCard className="grid grid-cols-4 gap-y-16 px-2 py-14">
    {entriesOf(screen).map(({ icon, color, label, badge, onTap }) => (
      <Tappable
        key={label}
        onTap={onTap}
        className="flex min-w-0 flex-col items-center gap-6 text-11 font-semibold text-secondary"
      >
        <span className="relative">
          <IconTile icon={icon} color={color} size={40} />
          {badge && (
            <span className="absolute -top-6 left-22 rounded-full border-[1.5px] border-surface bg-danger px-5 py-1 text-[0.5625rem] leading-[1.3] font-extrabold whitespace-nowrap text-white">
              {badge}
            </span>
          )}
        </span>
        {label}
      </Tappable>
    ))}
  </MeCard>
));
