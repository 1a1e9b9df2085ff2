import { observer } from 'mobx-react-lite';
import { formatMoney } from '@/core/money';
import { formatDate } from '@/core/values/times';
import { openUserCardByUsername } from '@/people/person_pages';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PrettyIdBadge } from '@/ui_kit/chips/pretty_id_badge';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { SignedMoneyText } from '@/ui_kit/money';
import type { PageView } from '@/ui_kit/navigation';
import { PagedList, type ScreenScope, useScreen } from '@/ui_kit/screen_model';
import ChevronIcon from '~icons/ic/round-chevron-right';
import PeopleIcon from '~icons/ic/round-people';
import { memberConfig } from '../centre/member_config';
import { LevelBadge } from '../growth/level_badge';
import { fetchReferralInvitees, type ReferralInvitee } from './referral_api';

class ReferralInviteesScreen {
  readonly invitees: PagedList<ReferralInvitee>;

  constructor(readonly scope: ScreenScope) {
    this.invitees = new PagedList(scope, fetchReferralInvitees, keyOf);
  }

  load = () => {
    void memberConfig.ensureLoaded();
    return this.invitees.refresh();
  };

  open = ({ username }: ReferralInvitee) => this.scope.act('open', () => openUserCardByUsername(username));
}

/** Invitees without an accessible page have no username. */
const keyOf = ({ username, nickname, registerTime }: ReferralInvitee) =>
  username || `${nickname} ${registerTime?.getTime()}`;

export const ReferralInviteesPage: PageView = observer(() => {
  const { invitees, open } = useScreen((scope) => new ReferralInviteesScreen(scope));
  return (
    <PageFrame title="我邀请的人">
      <PullToRefreshList
        list={invitees}
        keyOf={keyOf}
        row={(invitee) => <InviteeRow invitee={invitee} onTap={() => void open(invitee)} />}
        gap={10}
        className="px-16 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]"
        loadingText="加载中"
        endText={invitees.rows.length > 10 ? '没有更多了' : undefined}
        empty={
          <EmptyStateView
            icon={PeopleIcon}
            title="还没有好友通过你的链接注册"
            description="把二维码或链接分享出去吧"
          />
        }
      >
        {invitees.rows.length > 0 && (
          <p className="py-10 text-12 text-secondary">共 {invitees.total} 位直属好友，只展示对方公开资料</p>
        )}
      </PullToRefreshList>
    </PageFrame>
  );
});

const InviteeRow = observer(({ invitee, onTap }: { invitee: ReferralInvitee; onTap: () => void }) => {
  const { username, nickname, avatar, vip, registerTime, orderCount, contributedAmount, userLevel } = invitee;
  const registered = registerTime && `${formatDate(registerTime)} 注册`;
  const orders = orderCount < 1 ? '暂未下单' : `已下单 ${orderCount} 次`;
  return (
    <Tappable
      onTap={username ? onTap : undefined}
      press="shrink"
      className="w-full rounded-16 border bg-surface p-14 text-start"
    >
      <span className="flex items-center gap-12">
        <InitialAvatar id={username} name={nickname} url={avatar} size={46} />
        <span className="min-w-0 grow">
          <span className="flex items-center gap-6">
            <span className="line-clamp-2 min-w-0 text-14 font-bold">{nickname}</span>
            {vip && (
              <span className="shrink-0 rounded-4 bg-linear-to-r from-[#f59e0b] to-[#f97316] px-5 py-1 text-10 leading-[1.3] font-extrabold text-white">
                VIP
              </span>
            )}
          </span>
          <span className="mt-2 block text-11 text-secondary">
            {[registered, orders].filter(Boolean).join(' · ')}
          </span>
        </span>
        <span className="shrink-0 text-end">
          <span
            className={`block text-15 font-black tabular-nums ${contributedAmount > 0 ? 'text-success' : 'text-secondary'}`}
          >
            {contributedAmount > 0 ? <SignedMoneyText amount={contributedAmount} /> : formatMoney(0)}
          </span>
          <span className="mt-2 block text-10 text-secondary">为你带来</span>
        </span>
      </span>
      <span className="mt-10 flex flex-wrap items-center gap-8">
        {username && (
          <PrettyIdBadge prettyId={username} isPretty={invitee.premiumId} level={invitee.premiumLevel} />
        )}
        <LevelBadge level={userLevel} title={memberConfig.titleForLevel(userLevel)} />
        <ChevronIcon className="ms-auto size-18 shrink-0 text-tertiary rtl:-scale-x-100" />
      </span>
    </Tappable>
  );
});
