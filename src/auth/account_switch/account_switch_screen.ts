import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { activeAccountId, pageLoad } from '@/core/session/active_account';
import { push } from '@/ui_kit/navigation';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import type { ScreenScope } from '@/ui_kit/screen_model';
import AddIcon from '~icons/ic/round-person-add-alt-1';
import SwitchIcon from '~icons/ic/round-swap-horiz';
import { activateAccount } from '../account_session';
import { loadStoredAccounts, type StoredAccount } from './stored_account';

const ACTION = 'action';

export class AccountSwitchScreen {
  /** Undefined until loaded. */
  accounts: StoredAccount[] | undefined;
  readonly activeId = activeAccountId();

  constructor(readonly scope: ScreenScope) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  async load() {
    this.accounts = await loadStoredAccounts();
  }

  get isBusy() {
    return this.scope.isBusy(ACTION);
  }

  async switchTo(account: StoredAccount) {
    const isSure = await showConfirmDialog({
      title: '切换账号',
      message: `确定切换到“${account.name}”吗？`,
      confirmLabel: '切换',
      icon: SwitchIcon,
    });
    if (!isSure) return;
    await this.scope.act(ACTION, async () => {
      await activateAccount(account);
      await pageLoad.startAnew('账号切换成功');
    });
  }

  async addAccount() {
    const isSure = await showConfirmDialog({
      title: '添加账号',
      message: '将保留当前账号，并前往登录页添加另一个账号。',
      confirmLabel: '去登录',
      icon: AddIcon,
    });
    if (!isSure) return;
    await this.scope.act(ACTION, async () => {
      if (await askForLogin()) await pageLoad.startAnew('账号添加成功');
    });
  }
}

/** Returns false if the user leaves the login page without signing in. */
const askForLogin = () =>
  new Promise<boolean>((resolve) => {
    push(pages.login, { onLoggedIn: () => resolve(true) }).then(() => resolve(false));
  });
