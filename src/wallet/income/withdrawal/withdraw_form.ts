import { makeAutoObservable } from 'mobx';
import { tryParseAmountCents } from '@/core/money';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { IncomeAccount } from '../../income_account';
import type { WalletRules } from '../../wallet_rules';
import type { PayoutAccount } from '../bank_card/payout_account';
import type { WithdrawRequest } from '../income_api';
import { withdrawLimitsText } from './withdraw_texts';

export interface WithdrawOffer {
  income: IncomeAccount;
  cards: readonly PayoutAccount[];
  rules: WalletRules;
  /** The input of an attempt that failed. */
  typed?: WithdrawRequest;
}

/** The form for the amount of a withdrawal and its bank card. */
export class WithdrawForm {
  text = '';
  cardId: string;
  hasAccepted = false;

  constructor(
    readonly offer: WithdrawOffer,
    private readonly close: (request: WithdrawRequest) => void,
  ) {
    const { cards, typed } = offer;
    const card =
      cards.find(({ id }) => id === typed?.payoutAccountId) ??
      cards.find(({ isDefault }) => isDefault) ??
      cards[0];
    this.cardId = card?.id ?? '';
    if (typed) this.text = String(typed.amount / 100);
    this.hasAccepted = typed?.taxNoticeAccepted ?? false;
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get notice(): string[] {
    return this.offer.income.taxNoticeText
      .split('\n')
      .map((line) => line.trim())
      .filter(Boolean);
  }

  get needsAcceptance() {
    return this.notice.length > 0 && !this.offer.income.taxNoticeAccepted;
  }

  type(text: string) {
    this.text = text;
  }

  choose(cardId: string) {
    this.cardId = cardId;
  }

  toggleAcceptance() {
    this.hasAccepted = !this.hasAccepted;
  }

  submit() {
    const amount = tryParseAmountCents(this.text) ?? 0;
    const problem = this.problemWith(amount);
    if (problem) return showWarningToast(problem);
    this.close({
      amount,
      payoutAccountId: this.cardId,
      taxNoticeAccepted: this.needsAcceptance && this.hasAccepted,
    });
  }

  private problemWith(amount: number): string | undefined {
    const { income, rules } = this.offer;
    if (amount < 1) return '请输入有效提现金额';
    if (amount > income.withdrawableCents) return '收益账户余额不足';
    if (amount < rules.withdrawMinCents || amount > rules.withdrawMaxCents) return withdrawLimitsText(rules);
    return this.needsAcceptance && !this.hasAccepted ? '请先阅读并勾选确认税费说明' : undefined;
  }
}
