import { makeAutoObservable } from 'mobx';
import { type Money, tryParseAmountCents } from '@/core/money';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { alipayFirst, type PayChannel } from '../payments/pay_channel';
import type { WalletRules } from '../wallet_rules';
import { rechargeLimitsText } from './recharge_texts';

export interface RechargeChoice {
  amount: Money;
  channel: string;
}

/** The form for the amount and the payment method. */
export class RechargeForm {
  readonly channels: PayChannel[];
  channel: string;
  text = '';

  constructor(
    channels: readonly PayChannel[],
    readonly rules: WalletRules,
    private readonly close: (choice: RechargeChoice) => void,
  ) {
    this.channels = alipayFirst(channels);
    this.channel = this.channels[0]?.code ?? '';
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get amount(): Money | undefined {
    return tryParseAmountCents(this.text);
  }

  type(text: string) {
    this.text = text;
  }

  choose(channel: string) {
    this.channel = channel;
  }

  submit() {
    const { amount = 0, rules, channel } = this;
    if (amount <= 0) return showWarningToast('请输入有效充值金额');
    if (amount < rules.rechargeMinCents || amount > rules.rechargeMaxCents) {
      return showWarningToast(rechargeLimitsText(rules));
    }
    this.close({ amount, channel });
  }
}
