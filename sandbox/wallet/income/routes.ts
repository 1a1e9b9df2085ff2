/*
 * Serves the income side of the wallet: the summary and log, transfers to beans, the bank card and
 * withdrawals. What is left of the income is not stored but worked out by `incomeShares` from the
 * ledger, and the summary and the log both build on it. Withdrawing needs a saved card first,
 * because the request must name its id. The routes that move money or save a card check the fund
 * password before they change anything.
 */
import { giftHoldDays } from '../../gifts/paying';
import { firstTime } from '../../repeats';
import { pageOf, type Routes, refuse } from '../../routes';
import { dayText, timeText, worldPart } from '../../world';
import { youthModeIn } from '../../youth_mode/youth_mode';
import { beansOf, incomeOf, type LogType } from '../books';
import { checkFundPassword } from '../fund_password';
import { ledgerIn } from '../ledger';
import { walletRulesIn } from '../rules';
import { checkWallet, walletsIn } from '../wallets';
import { earnerIdentity, incomeShares, sumOf } from './earnings';
import {
  apply,
  bankCardsIn,
  isReturned,
  isUnderWay,
  quote,
  type Withdrawal,
  withdrawalsOf,
} from './withdrawals';

const banks = [
  '中国工商银行',
  '中国农业银行',
  '中国银行',
  '中国建设银行',
  '交通银行',
  '招商银行',
  '中国邮政储蓄银行',
  '浦发银行',
];

/**
 * Used only for ledger entries that carry no title of their own.
 */
const titles: Partial<Record<LogType, string>> = {
  provider_order_settlement: '服务订单收入',
  provider_order_service_commission: '订单客服分成',
  provider_order_reward: '推荐分成',
  gift_receive: '收到礼物',
  provider_deposit_refund: '保证金退还',
  income_transfer_out: '转入消费账户',
  income_withdraw_freeze: '提现',
  income_withdraw_refund: '提现退回',
};

const taxNotice = [
  '提现按劳务报酬由平台预扣个人所得税，税额以提交申请时为准。',
  '保证金退还等免税收入不计税，提现时先从免税部分扣除。',
  '提现失败或被驳回时，税款随本金一并退回。',
];

/** The accounts that have accepted the tax notice. */
const noticeReadersIn = worldPart(() => new Set<string>());

export const incomeRoutes: Routes = {
  'GET /app/wallet/income/summary': ({ world, me }) => {
    const identity = earnerIdentity(world, me);
    // Users without an income account get a short answer without amounts, so `visible` has to be
    // checked before other fields are read.
    if (!identity) return { visible: false, identity };
    const shares = incomeShares(world, me);
    // Shares whose release time is still ahead. With 1,000 cents in total and 300 of them held,
    // `lockedCents` is 300 and `withdrawableCents` 700.
    const held = shares.filter(({ releaseAt }) => releaseAt > world.now());
    const totalCents = sumOf(shares);
    const exemptCents = sumOf(shares.filter(({ isExempt }) => isExempt));
    const { taxMethod } = walletRulesIn(world);
    return {
      visible: true,
      identity,
      totalCents,
      exemptCents,
      taxableCents: totalCents - exemptCents,
      lockedCents: sumOf(held),
      withdrawableCents: totalCents - sumOf(held),
      nextReleaseTime: held.length ? timeText(Math.min(...held.map(({ releaseAt }) => releaseAt))) : null,
      giftHoldDays,
      taxEnabled: taxMethod !== '',
      taxMethod,
      withdrawing: withdrawalsOf(world, me).some(isUnderWay),
      taxNoticeText: taxMethod ? taxNotice.join('\n') : '',
      taxNoticeCheckbox: '我已阅读并理解以上税费说明',
      taxNoticeAccepted: noticeReadersIn(world).has(me.id),
      transferNoticeText: '转入后不能再提现，也不能转回收益账户。',
    };
  },

  'GET /app/wallet/income/flows': (call) => {
    const entries = ledgerIn(call.world).entriesOf(incomeOf(call.me));
    // Entries of which some income is left. An entry that is used up shows no release time, since
    // nothing of it is waiting any more.
    const unspent = new Set(incomeShares(call.world, call.me).map(({ entryId }) => entryId));
    const rows = entries.map(({ id, type, title = titles[type], cents, at, releaseAt }) => ({
      id,
      bizType: type,
      title,
      changeCents: cents,
      createTime: timeText(at),
      releaseTime: releaseAt && unspent.has(id) ? timeText(releaseAt) : null,
    }));
    // Reversed before paging, so that the first page starts with the ledger's last entry.
    return pageOf(rows.reverse(), call);
  },

  'POST /app/wallet/income/transfer': (call) =>
    firstTime(call, () => {
      const { world, me, int, text } = call;
      checkWallet(world, me);
      checkFundPassword(call);
      if (int('amountCents') <= 0) refuse('请输入有效的转入金额');
      const bizId = text('requestId');
      // Both sides carry the request id, so the two log lines can be matched.
      ledgerIn(world).move({
        cents: int('amountCents'),
        from: incomeOf(me),
        to: beansOf(me),
        out: { type: 'income_transfer_out', bizId },
        in: { type: 'income_transfer_in', bizId },
      });
    }),

  'GET /app/wallet/payout/banks': () => banks,

  'GET /app/wallet/payout/accounts': ({ world, me }) => {
    const card = bankCardsIn(world).get(me.id);
    // An empty list, not a refusal: having no card yet is a normal state.
    if (!card) return [];
    return [{ ...card, accountNo: maskCard(card.accountNo), channel: 'bank', isDefault: true }];
  },

  'POST /app/wallet/payout/accounts': (call) => {
    const { world, me, text } = call;
    if (!/^\d{15,19}$/.test(text('accountNo'))) refuse('请输入正确的银行卡号');
    if (!text('bankName')) refuse('请选择开户银行');
    // Compared exactly with the real name in the wallet, so even an extra space is refused.
    if (text('accountName') !== walletsIn(world).of(me).realName) refuse('持卡人须与实名认证姓名一致');
    // Checked after the form, because a wrong password uses up one of three guesses and a typo in
    // the card number should not cost one.
    checkFundPassword(call);
    // One card per account: saving another replaces it. The new id makes withdrawal requests that
    // still name the old card fail.
    bankCardsIn(world).set(me.id, {
      id: world.newId(),
      accountNo: text('accountNo'),
      accountName: text('accountName'),
      bankName: text('bankName'),
      bankBranch: text('bankBranch'),
    });
  },

  'GET /app/wallet/withdraw/preview': ({ world, me, int }) => quote(world, me, int('amountCents')),

  'POST /app/wallet/withdraw/apply': (call) => {
    const { world, me, int, text, flag } = call;
    // The checks run from the wallet and the user to the card, the tax notice, the limits and
    // finally the password. Each refusal ends the call before `apply`, so a refused request leaves
    // no withdrawal behind.
    checkWallet(world, me);
    if (youthModeIn(world).guardOf(me).forced) refuse('未满 18 周岁不能提现');
    const card = bankCardsIn(world).get(me.id);
    if (!card || card.id !== text('payoutAccountId')) refuse('收款账户不存在，请重新选择');
    // The flag is needed only until the account is among the notice's readers.
    const hasRead = noticeReadersIn(world).has(me.id) || flag('taxNoticeAccepted');
    if (walletRulesIn(world).taxMethod && !hasRead) refuse('请先阅读并勾选确认税费说明');
    const amount = int('amountCents');
    const { withdrawMinCents, withdrawMaxCents, withdrawDailyMaxCents } = walletRulesIn(world);
    // Both limits are included: exactly the minimum or the maximum is allowed.
    if (amount < withdrawMinCents || amount > withdrawMaxCents) refuse('提现金额不在允许范围内');
    // Returned withdrawals do not count, so their amount can be requested again on the same day.
    const isToday = (withdrawal: Withdrawal) =>
      dayText(withdrawal.appliedAt) === dayText(world.now()) && !isReturned(withdrawal);
    const today = withdrawalsOf(world, me).filter(isToday);
    // The sum starts with the new amount. With a daily limit of 1,000 and 600 requested earlier
    // today, 400 more pass and 401 are refused.
    if (today.reduce((sum, one) => sum + one.amountCents, amount) > withdrawDailyMaxCents) {
      refuse('已超过今日提现限额');
    }
    checkFundPassword(call);
    apply(world, me, card, amount);
    // Recorded after `apply`, so a request that failed does not count as having accepted the
    // notice.
    noticeReadersIn(world).add(me.id);
  },

  'GET /app/wallet/withdraw/page': (call) =>
    pageOf(withdrawalsOf(call.world, call.me).map(withdrawalRecord), call),
};

/**
 * Keeps the first and last four digits: "6222001234567890" becomes "6222 **** **** 7890". The
 * number of stars is fixed and does not show the real length.
 */
const maskCard = (number: string) => `${number.slice(0, 4)} **** **** ${number.slice(-4)}`;

/**
 * The account and the full card are taken out of the rest, so they are not sent along with the
 * remaining fields. Of the card, only the masked number and the bank's name go back in.
 */
function withdrawalRecord({ account: _, card, appliedAt, reviewedAt, paidAt, ...withdrawal }: Withdrawal) {
  // A time of 0 means that the step has not happened, and is sent as null.
  const timeOrNull = (at: number) => (at ? timeText(at) : null);
  return {
    ...withdrawal,
    payoutChannel: 'bank',
    payoutAccountNo: maskCard(card.accountNo),
    payoutBankName: card.bankName,
    thirdTransferNo: paidAt ? `BK${paidAt}` : '',
    applyTime: timeText(appliedAt),
    reviewTime: timeOrNull(reviewedAt),
    paidTime: timeOrNull(paidAt),
  };
}
