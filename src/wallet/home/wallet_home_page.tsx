import { observer } from 'mobx-react-lite';
import { TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { type PageView, useLayer } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import LockIcon from '~icons/ic/outline-lock';
import FrozenIcon from '~icons/ic/round-ac-unit';
import WalletIcon from '~icons/ic/round-account-balance-wallet';
import ReviewIcon from '~icons/ic/round-hourglass-top';
import EmptyIcon from '~icons/ic/round-receipt-long';
import { WalletCard } from '../components/wallet_card';
import { WalletNavRow } from '../components/wallet_nav_row';
import { WalletLogRow } from '../logs/wallet_log_row';
import { SpendingAccountCard } from '../recharge/spending_account_card';
import { WalletKycState, WalletState, type WalletStatus } from '../wallet_status';
import { WalletHomeScreen, type WalletInitialAction } from './wallet_home_screen';
import { WalletOpeningView } from './wallet_opening_view';

export const WalletHomePage: PageView<{ action?: WalletInitialAction }> = observer(({ action }) => {
  const layer = useLayer();
  const screen = useScreen((scope) => new WalletHomeScreen(scope, layer?.isReopened ? undefined : action));
  return (
    <PageFrame title="我的钱包">
      <WalletContent screen={screen} />
    </PageFrame>
  );
});

const WalletContent = observer(({ screen }: { screen: WalletHomeScreen }) => {
  const { status, failure, load } = screen;
  return (
    <PullToRefreshList
      rows={status ? [status] : []}
      row={() => <WalletView screen={screen} status={status!} />}
      onRefresh={load}
      isLoading={!status && failure === undefined}
      loadingText="加载钱包"
      failure={failure}
      failureTitle="钱包加载失败"
      className="px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]"
    />
  );
});

/** Why the wallet cannot be used at the moment, if so. */
function blockOf({ walletEnabled, walletStatus, kycStatus }: WalletStatus): Notice | undefined {
  if (!walletEnabled) {
    return {
      icon: WalletIcon,
      title: '钱包功能暂未开放',
      text: '后台钱包开关处于关闭状态，充值、提现和账单入口均不可用。',
    };
  }
  if (walletStatus === WalletState.active) return undefined;
  if (walletStatus === WalletState.frozen) {
    return {
      icon: FrozenIcon,
      title: '钱包已冻结',
      text: '当前钱包暂不可用。如有疑问，请联系平台客服处理。',
    };
  }
  if (walletStatus === WalletState.reviewing || kycStatus === WalletKycState.pending) {
    return {
      icon: ReviewIcon,
      title: '实名认证审核中',
      text: '资料已提交，审核完成后钱包会自动启用，请耐心等待。',
    };
  }
  return undefined;
}

interface Notice {
  icon: Icon;
  title: string;
  text: string;
}

const WalletView = observer(({ screen, status }: { screen: WalletHomeScreen; status: WalletStatus }) => {
  const block = blockOf(status);
  if (block) return <NoticeCard {...block} />;
  if (!screen.isActive) return <WalletOpeningView screen={screen} status={status} />;
  return <ActiveWallet screen={screen} status={status} />;
});

const NoticeCard = ({ icon: Drawing, title, text }: Notice) => (
  <WalletCard className="flex flex-col items-center px-24 py-44 text-center">
    <Drawing className="size-56 text-accent" />
    <h2 className="mt-18 text-[1.125rem] font-black">{title}</h2>
    <p className="mt-8 text-13 text-secondary">{text}</p>
  </WalletCard>
);

const ActiveWallet = observer(({ screen, status }: { screen: WalletHomeScreen; status: WalletStatus }) => (
  <>
    <SpendingAccountCard
      balance={status.balance}
      busy={screen.isBusy}
      onRecharge={screen.recharge}
      onIncome={screen.income?.visible ? screen.openIncome : undefined}
    />
    <div className="relative mt-12">
      <WalletNavRow
        icon={LockIcon}
        title="资金密码"
        text={status.fundPasswordSet ? '已设置' : '未设置'}
        onTap={screen.openFundPassword}
      />
    </div>
    <div className="mt-20 mb-10 flex items-center justify-between">
      <h2 className="text-16 font-black">最近流水</h2>
      <TextLinkButton label="查看全部" onTap={screen.openLogs} className="tap text-12 text-accent" />
    </div>
    <div className="flex flex-col gap-10">
      {screen.recentLogs?.map((log) => (
        <WalletLogRow key={log.id} log={log} />
      ))}
      {!screen.recentLogs?.length && (
        <WalletCard>
          <EmptyStateView
            icon={EmptyIcon}
            title={screen.recentLogs ? '暂无流水' : '流水加载失败，正在重试'}
            compact
          />
        </WalletCard>
      )}
    </div>
  </>
));
