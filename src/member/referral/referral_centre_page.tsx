import { makeAutoObservable } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { pages } from '@/app/navigation/pages';
import { formatMoney } from '@/core/money';
import { accountCopy } from '@/core/storage/device_copy';
import { objectOrUndefined } from '@/core/values/readers';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { QrCodeBox } from '@/ui_kit/media/qr_code_box';
import { type PageView, push } from '@/ui_kit/navigation';
import { copyTextWithToast } from '@/ui_kit/overlays/copy_text';
import { type ScreenScope, useScreen } from '@/ui_kit/screen_model';
import CopyIcon from '~icons/ic/outline-content-copy';
import PosterIcon from '~icons/ic/outline-image';
import ChevronIcon from '~icons/ic/round-chevron-right';
import PeopleIcon from '~icons/ic/round-people';
import {
  fetchReferralOverview,
  type ReferralOverview,
  readReferralOverview,
  shareRateText,
} from './referral_api';
import { showReferralPoster } from './referral_poster';

const lastOverview = accountCopy('referral_overview_v1', objectOrUndefined);

class ReferralCentreScreen {
  overview: ReferralOverview | undefined;

  constructor(readonly scope: ScreenScope) {
    const known = lastOverview.read();
    this.overview = known && readReferralOverview(known);
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Keeps the old data if it fails. */
  async load() {
    await this.scope.latest('overview', fetchReferralOverview, (json) => {
      this.overview = readReferralOverview(json);
      lastOverview.keep(json);
    });
  }
}

export const ReferralCentrePage: PageView = observer(() => {
  const { scope, overview, load } = useScreen((scope) => new ReferralCentreScreen(scope));
  const failure = scope.failure('overview');
  return (
    <PageFrame title="推荐官">
      <PullToRefreshList
        rows={overview ? [overview] : []}
        row={(shown) => <Overview {...shown} />}
        keyOf={() => 'overview'}
        onRefresh={load}
        isLoading={failure === undefined}
        loadingText="加载中"
        failure={failure}
        foot={
          !overview &&
          failure !== undefined && <InviteesLink className="mx-auto bg-accent-tint text-accent" />
        }
        className="px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]"
      />
    </PageFrame>
  );
});

const Overview = (overview: ReferralOverview) => (
  <div className="flex flex-col gap-14">
    <EarningsCard {...overview} />
    <InvitationCard {...overview} />
    <RulesCard rate={shareRateText(overview.maxShareRate)} />
  </div>
);

const EarningsCard = ({
  totalEarnings,
  monthEarnings,
  invitedCount,
  monthInvitedCount,
}: ReferralOverview) => (
  <section className="rounded-20 bg-linear-135 from-[#5b3fd6] via-[#34217f] via-55% to-[#1b1242] p-20 pt-16 text-white shadow-[0_16px_36px_#34217f40] dark:inset-ring dark:inset-ring-white/10">
    <div className="flex flex-wrap items-center justify-between gap-12">
      <h2 className="text-12 text-white/76">累计推荐分成</h2>
      <InviteesLink count={invitedCount} className="bg-white/14" />
    </div>
    <p className="mt-12 truncate text-[min(2.125rem,10vw)] leading-tight font-black tracking-[-0.5px] tabular-nums">
      {formatMoney(totalEarnings)}
    </p>
    <dl className="mt-16 grid grid-cols-3 divide-x divide-white/12 rounded-14 bg-white/8 py-12">
      <Figure label="本月分成" value={formatMoney(monthEarnings)} />
      <Figure label="邀请人数" value={invitedCount} />
      <Figure label="本月新增" value={monthInvitedCount} />
    </dl>
  </section>
);

/** Also works if the overview has failed to load. */
const InviteesLink = ({ count, className }: { count?: number; className: string }) => (
  <Tappable
    onTap={() => void push(pages.referralInvitees)}
    className={`tap flex w-fit items-center gap-4 rounded-full py-5 ps-10 pe-6 text-11 font-bold tabular-nums ${className}`}
  >
    <PeopleIcon className="size-14" />
    我邀请的人 {count}
    <ChevronIcon className="size-14 rtl:-scale-x-100" />
  </Tappable>
);

const Figure = ({ label, value }: { label: string; value: ReactNode }) => (
  <div className="flex min-w-0 flex-col-reverse gap-3 px-6 text-center">
    <dt className="text-11 text-white/66">{label}</dt>
    <dd className="truncate text-[min(0.9375rem,3.8vw)] font-extrabold tabular-nums">{value}</dd>
  </div>
);

const CARD = 'rounded-20 border bg-surface p-16';

const InvitationCard = ({ inviteCode, inviteLink }: ReferralOverview) => (
  <section className={`flex flex-col items-center ${CARD}`}>
    <h2 className="self-start text-15 font-extrabold">我的专属邀请</h2>
    <p className="mt-4 self-start text-12 text-secondary">
      {inviteLink ? '好友扫码或打开链接注册，自动成为你的邀请' : '推广链接暂未开放，可先分享邀请码'}
    </p>
    {inviteLink && (
      <div className="mt-16">
        <QrCodeBox text={inviteLink} size={168} label="推荐注册二维码" />
      </div>
    )}
    <Tappable
      label={`复制邀请码 ${inviteCode}`}
      onTap={() => void copyTextWithToast(inviteCode, '邀请码已复制')}
      className="mt-14 flex min-h-44 items-center gap-10 rounded-14 bg-accent-tint px-16"
    >
      <span className="text-12 text-secondary">邀请码</span>
      <span className="text-[1.25rem] font-black tracking-[3px] text-accent tabular-nums">{inviteCode}</span>
      <CopyIcon className="size-16 text-accent" />
    </Tappable>
    {inviteLink && (
      <div className="mt-16 grid w-full grid-cols-2 gap-10">
        <PrimaryActionButton
          label="复制链接"
          icon={CopyIcon}
          primary={false}
          onPressed={() => void copyTextWithToast(inviteLink, '推广链接已复制')}
        />
        <PrimaryActionButton
          label="保存海报"
          icon={PosterIcon}
          onPressed={() => void showReferralPoster({ code: inviteCode, link: inviteLink })}
        />
      </div>
    )}
  </section>
);

const rulesWith = (rate: string) => [
  '好友通过你的专属链接或二维码注册，自动成为你的直属邀请。',
  rate
    ? `好友在平台下单服务，订单完成结算后，你按服务规则获得实际结算金额的分成（永久抽成销售额 ${rate}），直接存入收益账户。`
    : '好友在平台下单服务，订单完成结算后，你按服务规则获得实际结算金额的一定比例分成，直接存入收益账户。',
  '订单取消或退款不产生分成；纠纷部分退款的，只按最终结算的金额计算。',
  '只计算你直接邀请的好友，好友再邀请的人不计入。',
  '邀请关系在注册时绑定，之后不能更改；已注册过的手机号不能再绑定。',
  '好友找你本人接单，同样按规则获得推荐分成；账号冻结或停用期间不发放。',
];

const RulesCard = ({ rate }: { rate: string }) => (
  <section className={CARD}>
    <h2 className="text-15 font-extrabold">推荐规则</h2>
    <ol className="mt-12 flex flex-col gap-10">
      {rulesWith(rate).map((rule, index) => (
        <li key={rule} className="flex gap-10 text-12 text-secondary">
          <span className="mt-1 flex size-18 shrink-0 items-center justify-center rounded-full bg-accent-tint text-10 font-extrabold text-accent">
            {index + 1}
          </span>
          <span className="min-w-0">{rule}</span>
        </li>
      ))}
    </ol>
  </section>
);
