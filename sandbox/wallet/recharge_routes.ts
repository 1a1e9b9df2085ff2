/*
 * Sells beans in two ways and books both through `credit`, which moves them from "outside" into
 * the account's beans. A recharge by pay channel is checked against youth mode and the limits,
 * opens a payment order and is credited by that order's `onPaid`. An Apple purchase is credited
 * when its receipt is verified, and beans owed from earlier refunds are then taken back. The
 * results and debts are kept per world, so that verifying a purchase again repeats the first
 * answer.
 */
import { readFileSync } from 'node:fs';
import type { Account } from '../accounts';
import { anyone, type Routes, refuse } from '../routes';
import { type World, worldPart } from '../world';
import { youthModeIn } from '../youth_mode/youth_mode';
import { beansOf, yuanText } from './books';
import { ledgerIn } from './ledger';
import { accountTokenOf, appStoreIn, type Transaction } from './payments/app_store';
import { askPayApp, type PhoneCall } from './payments/pay_apps';
import { payChannels, paymentsIn, payRecord } from './payments/pay_orders';
import { walletRulesIn } from './rules';
import { checkWallet } from './wallets';

/**
 * Read once when the module loads, so a changed script needs a restart.
 */
const payApps = readFileSync(new URL('./payments/pay_phone.js', import.meta.url));
const day = 24 * 3600_000;

/**
 * The number is both the price in yuan and the beans received: 6 becomes 600 cents and the title
 * "6 金豆".
 */
const tiers = [6, 30, 68, 128, 328, 648].map((yuan) => ({
  appleProductId: `com.tavrel.beans.${yuan}`,
  title: `${yuan} 金豆`,
  coinCents: yuan * 100,
}));

interface AppleRecharges {
  /** The result of each purchase, so that it is credited only once. */
  credited: Map<string, { account: Account; coinCents: number; debtOffsetCents: number }>;
  /** Beans that were already spent when Apple refunded them, by account. */
  debts: Map<string, number>;
}

/**
 * Creating this part also registers the prices in the simulated App Store, so it has to exist
 * before the prices are looked up there.
 */
export const appleRechargesIn = worldPart((world): AppleRecharges => {
  for (const { appleProductId, coinCents } of tiers) {
    appStoreIn(world).prices.set(appleProductId, `¥${yuanText(coinCents)}`);
  }
  return { credited: new Map(), debts: new Map() };
});

export const rechargeRoutes: Routes = {
  // The script of the simulated phone's payment apps.
  'GET /pay_phone.js': anyone(
    () => new Response(payApps, { headers: { 'Content-Type': 'text/javascript' } }),
  ),
  'POST /phone/pay_apps': anyone(({ world, sent }) => askPayApp(world, sent as unknown as PhoneCall)),

  'GET /app/wallet/recharge/channels': ({ text }) => (text('platform') === 'ios' ? [] : payChannels),

  'POST /app/wallet/recharge/create': ({ world, me, int, text }) => {
    const cents = int('amountCents');
    checkRecharge(world, me, cents);
    const order = paymentsIn(world).open({
      account: me,
      cents,
      channel: text('payChannel'),
      subject: '金豆充值',
      // Must not run before `open` has returned, because it reads `order`, which has no value
      // until then.
      onPaid: () =>
        credit(world, me, cents, order.orderNo, order.channel === 'wechat' ? '微信支付' : '支付宝'),
    });
    return payRecord(order);
  },

  'GET /app/wallet/recharge/:orderNo': ({ world, me, param }) =>
    payRecord(paymentsIn(world).findOwn(me, param('orderNo'))),

  'GET /app/wallet/iap/products': ({ world }) => {
    // Called for its side effect of registering the prices.
    appleRechargesIn(world);
    return tiers;
  },

  'POST /app/wallet/iap/order': ({ world, me, text }) => {
    checkWallet(world, me);
    const { appleProductId, coinCents } = tierOf(text('appleProductId'));
    // Nothing is booked or stored yet. The offset stays 0 here because it is worked out when the
    // purchase is credited.
    return {
      orderNo: `AP${world.newId()}`,
      appleProductId,
      coinCents,
      debtOffsetCents: 0,
      payStatus: 'pending',
    };
  },

  'POST /app/wallet/iap/verify': ({ world, me, text }) => {
    const transaction = appStoreIn(world).withReceipt(text('receiptData')) ?? refuse('苹果支付凭证无效');
    const { accountToken } = transaction;
    // A purchase without a token passes and goes to the first account that verifies it.
    if (accountToken && accountToken !== accountTokenOf(me)) refuse('这笔购买属于另一个账号');
    // The lookup by transaction id comes first, so a receipt that is sent twice moves beans once
    // and returns the stored amounts.
    const { account, ...credited } =
      appleRechargesIn(world).credited.get(transaction.id) ??
      creditApplePurchase(world, me, transaction, text('orderNo'));
    // Catches a purchase without a token that was already credited to someone else. A fresh credit
    // always carries `me`.
    if (account !== me) refuse('这笔购买属于另一个账号');
    return { orderNo: text('orderNo'), payStatus: 'paid', ...credited };
  },
};

const tierOf = (productId: string) =>
  tiers.find(({ appleProductId }) => appleProductId === productId) ?? refuse('充值档位不存在');

function checkRecharge(world: World, account: Account, cents: number) {
  checkWallet(world, account);
  if (youthModeIn(world).guardOf(account).enabled) refuse('青少年模式下不能充值');
  const { rechargeMinCents, rechargeMaxCents, rechargeDailyMaxCents } = walletRulesIn(world);
  if (cents < rechargeMinCents || cents > rechargeMaxCents) refuse('充值金额不在允许范围内');
  // The limit covers the last 24 hours, not the calendar day. Apple purchases count too, since
  // `credit` books them under the same type.
  const isRecent = ({ type, at }: { type: string; at: number }) =>
    type === 'wallet_recharge' && at > world.now() - day;
  const today = ledgerIn(world).entriesOf(beansOf(account)).filter(isRecent);
  // The sum starts with the new amount. With a limit of 2,000,000 cents and 1,600,000 already
  // booked, 400,000 more still passes and 400,001 is refused.
  const sum = today.reduce((total, entry) => total + entry.cents, cents);
  if (sum > rechargeDailyMaxCents) refuse('已超过今日充值限额');
}

function credit(world: World, account: Account, cents: number, bizId: string, channel: string) {
  const fields = [
    { label: '支付方式', value: channel },
    { label: '充值单号', value: bizId, copyable: true },
  ];
  const line = { type: 'wallet_recharge', bizId, fields } as const;
  ledgerIn(world).move({ cents, from: 'outside', to: beansOf(account), in: line });
}

/** Credits a purchase, minus beans that Apple refunded after they had been spent. */
function creditApplePurchase(
  world: World,
  account: Account,
  { id, productId }: Transaction,
  orderNo: string,
) {
  const { credited, debts } = appleRechargesIn(world);
  // An unknown product is refused here, before anything is booked.
  const { coinCents } = tierOf(productId);
  // The full amount is credited before the debt is taken back, so the beans for the offset have
  // already arrived.
  credit(world, account, coinCents, orderNo, 'Apple 内购');
  const debt = debts.get(account.id) ?? 0;
  // The offset never exceeds this purchase. A debt of 1,000 against 600 new cents takes back 600
  // and leaves 400 for the next purchase; a debt of 600 against 3,000 is settled at once.
  const debtOffsetCents = Math.min(debt, coinCents);
  ledgerIn(world).move({
    cents: debtOffsetCents,
    from: beansOf(account),
    to: 'outside',
    out: { type: 'iap_debt_offset', bizId: orderNo },
  });
  debts.set(account.id, debt - debtOffsetCents);
  const result = { account, coinCents, debtOffsetCents };
  // Recorded under the transaction id, which is what the verify route looks up before it credits.
  credited.set(id, result);
  return result;
}
