import { makeAutoObservable } from 'mobx';
import { boundPhoneOf } from '@/auth/security_kit/phone';
import type { SecurityItem } from '@/auth/security_kit/security_level_card';
import { loadCurrentUserRecord, ownAccountChanges } from '@/core/session/current_user';
import { fetchCurrentUser } from '@/core/session/fetch_current_user';
import { onSessionCleared } from '@/core/session/session_events';
import { readFlag } from '@/core/values/readers';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { fetchWalletStatus, WalletKycState, type WalletStatus } from '@/wallet/wallet_status';

/** Cached, so that only the first visit has to wait. */
let lastWalletStatus: WalletStatus | undefined;
onSessionCleared(() => {
  lastWalletStatus = undefined;
});

/** The security level of the account, and the missing protection. */
export class AccountSecurityScreen {
  private walletStatus = lastWalletStatus;

  constructor(readonly scope: ScreenScope) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    scope.onClose(ownAccountChanges.listen(this.load));
  }

  async load() {
    await Promise.all([
      this.scope.latest('user', fetchCurrentUser),
      this.scope.latest('wallet', fetchWalletStatus, (status) => {
        this.walletStatus = status;
        lastWalletStatus = status;
      }),
    ]);
  }

  private get user() {
    return loadCurrentUserRecord();
  }

  /** The security level depends on both. Showing the rows only then also avoids a layout shift. */
  get isKnown() {
    return !!this.user && !!this.walletStatus;
  }

  get failure() {
    return this.scope.failure('user') ?? this.scope.failure('wallet');
  }

  get phone(): string {
    return boundPhoneOf(this.user ?? {});
  }

  get hasFundPassword(): boolean {
    return readFlag(this.user?.fundPasswordSet);
  }

  /** Undefined if the platform has no wallet. There is no real-name check then either. */
  get wallet(): WalletStatus | undefined {
    return this.walletStatus?.walletEnabled ? this.walletStatus : undefined;
  }

  get items(): SecurityItem[] {
    const items = [
      { task: '绑定手机号', label: '手机号', done: this.phone !== '' },
      { task: '设置资金密码', label: '资金密码', done: this.hasFundPassword },
    ];
    if (!this.wallet) return items;
    const done = this.wallet.kycStatus === WalletKycState.approved;
    return [...items, { task: '完成实名认证', label: '实名认证', done }];
  }
}
