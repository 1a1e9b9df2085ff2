import { observer } from 'mobx-react-lite';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import { type PageView, stay, useBack } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import AccountsIcon from '~icons/ic/round-people-alt';
import AddIcon from '~icons/ic/round-person-add-alt-1';
import { SecurityPageFrame } from '../security_kit/security_form';
import { AccountSwitchRow } from './account_switch_row';
import { AccountSwitchScreen } from './account_switch_screen';

export const AccountSwitchPage: PageView = observer(() => {
  const screen = useScreen((scope) => new AccountSwitchScreen(scope));
  useBack(screen.isBusy ? stay : undefined);
  return (
    <div className="relative h-full">
      <SecurityPageFrame title="切换账号">
        {screen.accounts ? <AccountList screen={screen} /> : <LoadingView />}
      </SecurityPageFrame>
      {screen.isBusy && (
        <div className="absolute inset-0 bg-black/8">
          <LoadingView />
        </div>
      )}
    </div>
  );
});

const AccountList = observer(({ screen }: { screen: AccountSwitchScreen }) => {
  const { accounts = [], activeId, isBusy } = screen;
  return (
    <>
      <div className="divide-y overflow-hidden rounded-16 bg-surface shadow-card">
        {accounts.map((account) => (
          <AccountSwitchRow
            key={account.id}
            account={account}
            current={account.id === activeId}
            enabled={!isBusy}
            onTap={() => screen.switchTo(account)}
          />
        ))}
        {!accounts.length && (
          <EmptyStateView
            icon={AccountsIcon}
            title="暂无可切换账号"
            description="添加其他账号后，可在这里一键切换"
            compact
          />
        )}
      </div>
      <PrimaryActionButton
        label="添加账号"
        icon={AddIcon}
        onPressed={isBusy ? undefined : screen.addAccount}
      />
      <p className="text-center text-12 text-secondary">切换账号只替换当前会话，不会退出或删除其他账号。</p>
    </>
  );
});
