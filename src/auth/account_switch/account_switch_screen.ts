import { makeAutoObservable } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { renewLogin } from '@/core/network';
import { accounts } from '@/core/session/accounts';
import { fetchCurrentUser } from '@/core/session/fetch_current_user';
import { activeAccountId } from '@/core/storage/cache_store';
import { AppError } from '@/core/values/errors';
import { push, replaceAll } from '@/ui_kit/navigation';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import type { ScreenScope } from '@/ui_kit/screen_model';
import AddIcon from '~icons/ic/round-person-add-alt-1';
import SwitchIcon from '~icons/ic/round-swap-horiz';
import { activateAccount, forgetLeftAccount, leaveForNewLogin, restoreAccount } from '../account_session';
import { loadStoredAccounts, type StoredAccount } from './stored_account';

const ACTION = 'action';

export class AccountSwitchScreen {
  /** Undefined until they are read. */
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

  async switchTo({ id, name }: StoredAccount) {
    const isSure = await showConfirmDialog({
      title: '切换账号',
      message: `确定切换到“${name}”吗？`,
      confirmLabel: '切换',
      icon: SwitchIcon,
    });
    if (isSure) await this.change(() => this.activate(id, name), '账号切换成功');
  }

  async addAccount() {
    const isSure = await showConfirmDialog({
      title: '添加账号',
      message: '将保留当前账号，并前往登录页添加另一个账号。',
      confirmLabel: '去登录',
      icon: AddIcon,
    });
    if (isSure) await this.change(this.logInAnew, '账号添加成功');
  }

  /** Another account needs another main shell: nothing of the old one may stay on screen. */
  private async change(enter: () => Promise<boolean>, done: string) {
    const isChanged = await this.scope.act(ACTION, enter, { done: (entered) => (entered ? done : '') });
    if (isChanged) replaceAll(pages.mainShell);
    else await this.load();
  }

  private async activate(id: string, name: string): Promise<boolean> {
    const entry = (await accounts.entries()).find((account) => account.id === id);
    // Nobody leaves a good account for one that he cannot enter.
    if (entry && !(await renewLogin(entry.refreshToken))) {
      throw new AppError(`“${name}”的登录已过期，请通过“添加账号”重新登录`);
    }
    try {
      await activateAccount(id);
      await accounts.recordLogin(await fetchCurrentUser());
      return true;
    } catch (error) {
      await this.restore().catch(() => undefined);
      throw error;
    }
  }

  private async logInAnew(): Promise<boolean> {
    let isLoggedIn = false;
    try {
      await leaveForNewLogin();
      isLoggedIn = await askForLogin();
    } finally {
      forgetLeftAccount();
      if (!isLoggedIn) await this.restore();
    }
    return isLoggedIn;
  }

  private async restore() {
    if (this.activeId) await restoreAccount(this.activeId);
  }
}

/** Answers false when the user left the login page without signing in. */
const askForLogin = () =>
  new Promise<boolean>((resolve) => {
    push(pages.login, { onLoggedIn: () => resolve(true) }).then(() => resolve(false));
  });
