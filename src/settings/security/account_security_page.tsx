import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import { maskPhone } from '@/auth/security_kit/phone';
import { SecurityPageFrame } from '@/auth/security_kit/security_form';
import { SecurityLevelCard } from '@/auth/security_kit/security_level_card';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { SettingsNavRow, SettingsSection } from '@/ui_kit/basics/settings_rows';
import { type PageView, push } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { kycStatusLabel, kycStatusSummary, openWalletSetup } from '@/wallet/wallet_setup';
import { WalletKycState, WalletState, type WalletStatus } from '@/wallet/wallet_status';
import WalletIcon from '~icons/ic/round-account-balance-wallet';
import RealNameIcon from '~icons/ic/round-badge';
import FundPasswordIcon from '~icons/ic/round-key';
import LoginPasswordIcon from '~icons/ic/round-lock';
import CancellationIcon from '~icons/ic/round-person-off';
import PrivacyIcon from '~icons/ic/round-privacy-tip';
import PhoneIcon from '~icons/ic/round-smartphone';
import { AccountSecurityScreen } from './account_security_screen';

export const AccountSecurityPage: PageView = observer(() => {
  const screen = useScreen((scope) => new AccountSecurityScreen(scope));
  const { phone, hasFundPassword, wallet } = screen;
  if (!screen.isKnown) {
    return (
      <SecurityPageFrame title="账号与安全">
        <AwaitedView loadingText="正在加载安全状态" failure={screen.failure} onRetry={screen.load} />
      </SecurityPageFrame>
    );
  }
  return (
    <SecurityPageFrame title="账号与安全">
      <SecurityLevelCard items={screen.items} />
      <SettingsSection title="登录与验证">
        <SettingsNavRow
          icon={PhoneIcon}
          tint="#38bdf8"
          title="手机号"
          subtitle="用于登录、找回密码与安全验证"
          trailingText={phone ? maskPhone(phone) : '未绑定'}
          highlight={!phone && 'warning'}
          onTap={() => push(pages.phoneBinding, { phone })}
        />
        <SettingsNavRow
          icon={LoginPasswordIcon}
          tint="var(--color-accent)"
          title="登录密码"
          subtitle="设置后可用手机号加密码登录"
          trailingText="修改"
          onTap={() => push(pages.loginPassword, { phone })}
        />
      </SettingsSection>
      <SettingsSection title="资金与身份">
        <SettingsNavRow
          icon={FundPasswordIcon}
          tint="#f59e0b"
          title="资金密码"
          subtitle="提现等资金操作时验证"
          trailingText={hasFundPassword ? '已设置' : '未设置'}
          highlight={!hasFundPassword && 'warning'}
          onTap={() => push(pages.fundPassword, { phone, fundPasswordSet: hasFundPassword })}
        />
        {wallet && <RealNameRow wallet={wallet} onTap={() => openWalletSetup(wallet)} />}
        {wallet && <WalletRow wallet={wallet} onTap={() => push(pages.wallet)} />}
      </SettingsSection>
      <SettingsSection title="账号">
        <SettingsNavRow
          icon={CancellationIcon}
          tint="#f43f5e"
          title="注销账户"
          subtitle="提交后进入审核，审核完成前可撤销"
          onTap={() => push(pages.accountCancellation)}
        />
      </SettingsSection>
      <SafetyNotice />
    </SecurityPageFrame>
  );
});

interface WalletRowProps {
  wallet: WalletStatus;
  onTap: () => void;
}

const RealNameRow = ({ wallet, onTap }: WalletRowProps) => (
  <SettingsNavRow
    icon={RealNameIcon}
    tint="#22c55e"
    title="实名认证"
    subtitle={kycStatusSummary(wallet)}
    trailingText={kycStatusLabel(wallet)}
    highlight={wallet.kycStatus !== WalletKycState.approved && 'warning'}
    onTap={onTap}
  />
);

const WalletRow = ({ wallet, onTap }: WalletRowProps) => {
  const isActive = wallet.walletStatus === WalletState.active;
  return (
    <SettingsNavRow
      icon={WalletIcon}
      tint="#ec4899"
      title="我的钱包"
      subtitle="金豆、充值、收益提现与账单"
      trailingText={isActive ? '已开通' : '未开通'}
      highlight={!isActive && 'warning'}
      onTap={onTap}
    />
  );
};

const SafetyNotice = () => (
  <p className="flex gap-8 rounded-12 bg-accent-tint p-12 text-12 text-secondary">
    <PrivacyIcon className="size-18 shrink-0 text-accent" />
    平台工作人员不会向你索要验证码、登录密码或资金密码，请勿透露给任何人。
  </p>
);
