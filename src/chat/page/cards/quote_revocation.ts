import { makeAutoObservable } from 'mobx';
import { cancelQuote } from '@/orders/quotes/quotes_api';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { clearCardStates } from './card_states';

/** Lets somebody take back an offer from its card in the chat. */
export class QuoteRevocation {
  constructor(
    private readonly scope: ScreenScope,
    private readonly quoteId: string,
  ) {
    makeAutoObservable<QuoteRevocation, 'scope' | 'quoteId'>(
      this,
      { scope: false, quoteId: false },
      { autoBind: true },
    );
  }

  get isRunning() {
    return this.scope.isBusy('revoke');
  }

  async revoke() {
    const isSure = await showConfirmDialog({
      title: '撤回这一单？',
      message: '撤回后对方无法再支付这一单，可以重新发送。',
      confirmLabel: '撤回',
      cancelLabel: '再想想',
      danger: true,
    });
    const isDone =
      isSure && (await this.scope.succeeds('revoke', () => cancelQuote(this.quoteId), { done: '已撤回' }));
    if (isDone) clearCardStates();
  }
}
