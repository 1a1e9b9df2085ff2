import type { Account } from '../accounts';
import { type Call, refuse } from '../routes';
import { beansOf, yuanText } from '../wallet/books';
import { checkFundPassword } from '../wallet/fund_password';
import { ledgerIn } from '../wallet/ledger';
import { accountTokenOf, appStoreIn } from '../wallet/payments/app_store';
import { payChannels, paymentsIn, payRecord } from '../wallet/payments/pay_orders';
import { checkWallet } from '../wallet/wallets';
import { type World, worldPart } from '../world';
import { youthModeIn } from '../youth_mode/youth_mode';
import { membershipOf, vipLevelOf } from './memberships';
import { endOf, type Plan, plans } from './plans';
import { vipLevelName } from './vip_levels';

/** An order paid with beans or through the App Store, not with a payment app. */
interface PlanOrder {
  orderNo: string;
  account: Account;
  plan: Plan;
  cents: number;
  payChannel: string;
  payStatus: 'pending' | 'paid';
  isOnIphone: boolean;
}

const ordersIn = worldPart((world) => {
  for (const { appleProductId, priceCents } of plans) {
    const { prices, subscriptions } = appStoreIn(world);
    prices.set(appleProductId, `¥${yuanText(priceCents)}`);
    subscriptions.add(appleProductId);
  }
  return {
    orders: new Map<string, PlanOrder>(),
    /** The redeemed App Store transactions and their accounts. */
    redeemed: new Map<string, Account>(),
  };
});

/** Registers the plans in the App Store at the start. */
export const openPlanShop = (world: World) => void ordersIn(world);

export const isFirstPurchase = (world: World, account: Account) => membershipOf(world, account).level === 0;

export const memberPayChannels = (platform: string) => [
  ...(platform === 'ios' ? [{ code: 'apple_iap', name: 'Apple 内购' }] : []),
  { code: 'balance', name: '金豆支付' },
  ...(platform === 'ios' ? [] : payChannels),
];

export function createPlanOrder({ world, me, text }: Call) {
  const plan = plans.find(({ id }) => id === text('planId')) ?? refuse('权益套餐已下架');
  if (youthModeIn(world).guardOf(me).enabled) refuse('青少年模式下不能开通权益');
  if (plan.vipLevel < vipLevelOf(world, me))
    refuse(`你已是${currentLevelName(world, me)}，不能开通更低的等级`);
  const payChannel = text('payChannel');
  const isOnIphone = text('platform') === 'ios';
  if (!memberPayChannels(text('platform')).some(({ code }) => code === payChannel)) {
    refuse('不支持的支付通道');
  }
  const hasFirstPrice = isFirstPurchase(world, me) && payChannel !== 'apple_iap';
  const cents = (hasFirstPrice && plan.firstPriceCents) || plan.priceCents;
  if (isOnIphone && payChannel === 'balance' && cents === plan.priceCents) refuse('请使用 Apple 订阅');
  if (payChannel === 'wechat' || payChannel === 'alipay') {
    const order = paymentsIn(world).open({
      account: me,
      cents,
      channel: payChannel,
      subject: plan.title,
      onPaid: () => {
        // The introductory price applies to one purchase. Another payment at that price is refunded.
        if (cents === plan.priceCents || isFirstPurchase(world, me)) grantPlan(world, me, plan);
      },
    });
    return payRecord(order);
  }
  const orderNo = `HY${world.newId()}`;
  const order: PlanOrder = {
    orderNo,
    account: me,
    plan,
    cents,
    payChannel,
    payStatus: 'pending',
    isOnIphone,
  };
  ordersIn(world).orders.set(orderNo, order);
  return planOrderRecord(order);
}

export function findPlanOrder({ world, me }: Call, orderNo: string) {
  const order = ordersIn(world).orders.get(orderNo);
  return order?.account === me ? planOrderRecord(order) : payRecord(paymentsIn(world).findOwn(me, orderNo));
}

const planOrderRecord = ({ orderNo, cents, payChannel, payStatus }: PlanOrder) => ({
  orderNo,
  amountCents: cents,
  payChannel,
  payStatus,
});

function ownOrder({ world, me, text }: Call, payChannel: string): PlanOrder {
  const order = ordersIn(world).orders.get(text('orderNo'));
  return order?.account === me && order.payChannel === payChannel ? order : refuse('权益订单不存在');
}

export function payWithBeans(call: Call) {
  const { world, me } = call;
  const order = ownOrder(call, 'balance');
  if (order.payStatus === 'paid') return;
  checkWallet(world, me);
  checkFundPassword(call);
  const { plan, cents, orderNo } = order;
  if (cents < plan.priceCents && !isFirstPurchase(world, me)) refuse('首开优惠已使用，请重新下单');
  const out = { type: 'member_order', bizId: orderNo, title: plan.title } as const;
  ledgerIn(world).move({ cents, from: beansOf(me), to: 'platform', out });
  order.payStatus = 'paid';
  grantPlan(world, me, plan);
  const membership = membershipOf(world, me);
  if (order.isOnIphone) membership.trialEndsAt = membership.expiresAt;
}

/** Redeems a transaction once, for the account that made the purchase. */
export function verifyWithApple(call: Call) {
  const { world, me, text } = call;
  const order = ownOrder(call, 'apple_iap');
  const { id, productId, accountToken } =
    appStoreIn(world).withReceipt(text('receiptData')) ?? refuse('苹果支付凭证无效');
  const { redeemed } = ordersIn(world);
  const owner = redeemed.get(id);
  if ((owner && owner !== me) || accountToken !== accountTokenOf(me)) refuse('这笔购买属于另一个账号');
  if (productId !== order.plan.appleProductId) refuse('购买的商品与订单不符');
  order.payStatus = 'paid';
  if (owner) return;
  redeemed.set(id, me);
  grantPlan(world, me, order.plan);
  membershipOf(world, me).trialEndsAt = undefined;
}

/** Applies the plan's level at once, also to the remaining time. */
function grantPlan(world: World, account: Account, plan: Plan) {
  const membership = membershipOf(world, account);
  const isActive = vipLevelOf(world, account) > 0;
  membership.level = Math.max(plan.vipLevel, vipLevelOf(world, account));
  membership.expiresAt = endOf(plan, isActive ? membership.expiresAt : world.now());
}

export const currentLevelName = (world: World, account: Account) =>
  vipLevelName(vipLevelOf(world, account)) || '未开通权益';
