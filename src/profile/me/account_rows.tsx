import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import { push } from '@/ui_kit/navigation';
import { kycStatusLabel } from '@/wallet/wallet_setup';
import { WalletKycState } from '@/wallet/wallet_status';
import DeskIcon from '~icons/ic/outline-business-center';
import FavouritesIcon from '~icons/ic/outline-favorite-border';
import ContactsIcon from '~icons/ic/outline-groups';
import SecurityIcon from '~icons/ic/outline-security';
import SettingsIcon from '~icons/ic/outline-settings';
import ProviderIcon from '~icons/ic/outline-verified';
import RealNameIcon from '~icons/ic/outline-verified-user';
import { EntryRow, MeCard } from './me_card';
import type { MeScreen } from './me_screen';
import type { MeFacts } from './me_summary';

/** The lower card: contacts, becoming a provider, and account settings. */
export const AccountRows = observer(({ screen }: { screen: MeScreen }) => (
  <MeCard>
    {screen.isStaff && <DeskRow screen={screen} />}
    <EntryRow
      icon={ContactsIcon}
      color="var(--color-accent)"
      title="联系人与群聊"
      onTap={() => push(pages.contacts)}
    />
    <EntryRow
      icon={FavouritesIcon}
      color="var(--color-danger)"
      title="我的收藏"
      onTap={() => push(pages.favourites)}
    />
    {!screen.provider && !screen.isStaff && <ProviderRow screen={screen} />}
    <RealNameRow screen={screen} />
    <EntryRow
      icon={SecurityIcon}
      color="var(--color-info)"
      title="账号与安全"
      onTap={() => push(pages.accountSecurity)}
    />
    <EntryRow
      icon={SettingsIcon}
      color="var(--text-color-secondary)"
      title="设置"
      onTap={() => push(pages.settings)}
    />
  </MeCard>
));

/** The entry to the staff workbench. */
const DeskRow = observer(({ screen }: { screen: MeScreen }) => {
  const { isOrderStaff } = screen.facts;
  if (isOrderStaff === undefined) return null;
  const title = isOrderStaff ? '客服工作台' : '人事工作台';
  return (
    <EntryRow
      icon={DeskIcon}
      color="var(--color-coaching)"
      title={title}
      onTap={() => push(isOrderStaff ? pages.staffOrders : pages.hrWorkbench, { title })}
    />
  );
});

const ProviderRow = observer(({ screen }: { screen: MeScreen }) => {
  const { title, subtitle, actionText } = screen.providerEntry;
  return (
    <EntryRow
      icon={ProviderIcon}
      color="var(--color-companion)"
      title={title}
      subtitle={subtitle}
      trailingText={actionText}
      busy={screen.scope.isBusy('becomeProvider')}
      onTap={screen.becomeProvider}
    />
  );
});

const RealNameRow = observer(({ screen }: { screen: MeScreen }) => {
  const [text, color] = realNameState(screen.facts);
  return (
    <EntryRow
      icon={RealNameIcon}
      color="#14b8a6"
      title="实名认证"
      trailingText={text}
      trailingColor={color}
      busy={screen.scope.isBusy('realName')}
      onTap={screen.verifyRealName}
    />
  );
});

function realNameState({ wallet, walletEnabled, capabilities }: MeFacts): [text: string, color?: string] {
  const grey = 'text-secondary';
  const green = 'text-tone tone-success';
  if (!wallet) {
    if (capabilities?.realNameVerified) return ['已认证', green];
    return [walletEnabled === false ? '未开放' : '待确认', grey];
  }
  if (!wallet.walletEnabled) return ['暂未开放', grey];
  const colors: Partial<Record<WalletKycState, string>> = {
    [WalletKycState.approved]: green,
    [WalletKycState.rejected]: 'text-tone tone-danger',
  };
  return [kycStatusLabel(wallet), colors[wallet.kycStatus]];
}
