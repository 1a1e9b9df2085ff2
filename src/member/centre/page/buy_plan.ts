import type { Money } from '@/core/money';
import { sendOnce } from '@/core/network';
import { AppError } from '@/core/values/errors';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { showErrorToast, showInfoToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import { isOutOfBeans, showInsufficientBeansDialog } from '@/wallet/home/insufficient_beans';
import { askToPay } from '@/wallet/payments/ask_to_pay';
import { PaymentNotCompleted } from '@/wallet/payments/pay_gateway';
import { isPaid, passUnanswered } from '@/wallet/payments/payable_order';
import { appleMembership } from '../apple_membership';
import { createMemberOrder, fetchMemberOrder, memberPayment, payMemberOrderByBalance } from '../member_api';
import {
  firstPriceNumberText,
  formatCentsAsYuan,
  formatPlanDuration,
  type MemberPlan,
  priceOf,
} from '../member_records';
import type { MemberCentreScreen } from './member_centre_screen';
import { askPayChannel } from './plan_purchase_sheet';

const askPassword = () => askToPay({ note: '验证后将从消费账户扣除金豆并立即开通权益' });

/** The button at the foot of the page: from the choice of a way to pay to the membership. */
export async function buySelectedPlan(screen: MemberCentreScreen): Promise<void> {
  const { plan, payChannels, scope } = screen;
  if (screen.isPaying) return;
  if (!plan) return showInfoToast('当前档位暂无可用套餐');
  if (!payChannels?.length) return showWarningToast('当前平台暂无可用支付方式');
  const channel = await askPayChannel({ screen, plan });
  if (!channel || !scope.isShown) return;
  // Asked for before there is an order, so that whoever changes his mind leaves none behind.
  const password = channel === 'balance' ? await askPassword() : undefined;
  if ((channel === 'balance' && !password) || !scope.isShown) return;
  await tellFailure(screen, await pay(screen, { plan, channel, price: priceOf(plan), password }));
}

/** A first month with beans, for an iPhone whose next months are paid to Apple. */
export async function buyFirstMonthWithBeans(screen: MemberCentreScreen, plan: MemberPlan): Promise<void> {
  if (screen.isPaying) return;
  const duration = formatPlanDuration(plan);
  const price = plan.storePriceText || formatCentsAsYuan(plan.priceCents);
  const isSure = await showConfirmDialog({
    title: '新大神首月体验',
    message: `将从消费账户扣除 ${firstPriceNumberText(plan)} 金豆，开通${plan.title} ${duration}。到期后续费请使用 Apple 订阅（${price} / ${duration}）。`,
    confirmLabel: '金豆开通',
    cancelLabel: '再想想',
  });
  if (!isSure || !screen.scope.isShown) return;
  const password = await askPassword();
  if (!password || !screen.scope.isShown) return;
  const failure = await pay(screen, {
    plan,
    channel: 'balance',
    price: plan.firstPriceCents ?? plan.priceCents,
    password,
  });
  await tellFailure(screen, failure);
}

async function tellFailure(screen: MemberCentreScreen, failure: unknown) {
  if (isOutOfBeans(failure)) {
    if (await showInsufficientBeansDialog(failure.message)) await screen.load();
  }
  // Whoever went back from the payment app knows that he did.
  else if (failure instanceof PaymentNotCompleted) showInfoToast(failure.message);
  else if (failure) showErrorToast(failure);
}

interface Purchase {
  plan: MemberPlan;
  channel: string;
  /** What the page says that it costs. */
  price: Money;
  /** The fund password, for beans. */
  password?: string;
}

async function payFor({ scope }: MemberCentreScreen, { plan, channel, price, password = '' }: Purchase) {
  if (channel === 'apple_iap') return appleMembership.purchase(plan);
  const createOrder = async () => {
    const order = await createMemberOrder(channel, plan.id);
    // What it costs may have changed since the page was loaded, as when the first price was used elsewhere.
    if (order.amountCents === undefined || order.amountCents === price) return order;
    throw new AppError(`价格已变为 ${formatCentsAsYuan(order.amountCents)}，没有扣款，请重新确认`);
  };
  if (channel !== 'balance') {
    return memberPayment.pay(scope, `${plan.id} ${channel} ${price}`, createOrder);
  }
  const { orderNo } = await createOrder();
  if (scope.isShown) await payWithBeans(plan, orderNo, password);
}

/** Each try has an order of its own. The one before may have been paid though nobody has heard of it. */
const payWithBeans = (plan: MemberPlan, orderNo: string, password: string) =>
  sendOnce({
    kind: 'membership with beans',
    content: plan.id,
    clue: orderNo,
    takesNoId: true,
    send: () => payMemberOrderByBalance(password, orderNo).then(() => true),
    find: async ({ clue }) => (await fetchMemberOrder(clue).then(isPaid, passUnanswered)) || undefined,
  });

/** Gives what went wrong. */
async function pay(screen: MemberCentreScreen, purchase: Purchase): Promise<unknown> {
  const { scope } = screen;
  let failure: unknown;
  await scope.act('pay', async () => {
    try {
      await payFor(screen, purchase);
    } catch (error) {
      failure = error;
      return;
    }
    if (scope.isShown) await screen.tellPaid();
  });
  // The money may have arrived all the same.
  if (failure && scope.isShown) void screen.load();
  return scope.isShown ? failure : undefined;
}
