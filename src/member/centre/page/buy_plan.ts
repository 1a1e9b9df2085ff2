import { isUnanswered, sendOnce } from '@/core/network';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { showErrorToast, showInfoToast, showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import { isOutOfBeans, showInsufficientBeansDialog } from '@/wallet/home/insufficient_beans';
import { askToPay } from '@/wallet/payments/ask_to_pay';
import { PaymentNotCompleted, payGateway } from '@/wallet/payments/pay_gateway';
import { appleMembership } from '../apple_membership';
import {
  createMemberOrder,
  fetchMemberOrder,
  payMemberOrderByBalance,
  waitForMemberOrderPaid,
} from '../member_api';
import {
  firstPriceNumberText,
  formatCentsAsYuan,
  formatPlanDuration,
  type MemberPlan,
} from '../member_records';
import { memberService } from '../member_service';
import type { MemberCentreScreen } from './member_centre_screen';
import { askPayChannel } from './plan_purchase_sheet';

const askPassword = () => askToPay({ note: '验证后将从消费账户扣除金豆并立即开通权益' });

/** The button at the foot of the page: from the choice of a way to pay to the membership. */
export async function buySelectedPlan(screen: MemberCentreScreen): Promise<void> {
  const { plan, payChannels, scope } = screen;
  if (screen.isPaying) return;
  if (!plan) return showInfoToast('当前档位暂无可用套餐');
  if (!payChannels.length) return showWarningToast('当前平台暂无可用支付方式');
  const channel = await askPayChannel({ screen, plan });
  if (!channel || !scope.isShown) return;
  // Asked for before there is an order, so that whoever changes his mind leaves none behind.
  const password = channel === 'balance' ? await askPassword() : undefined;
  if ((channel === 'balance' && !password) || !scope.isShown) return;
  const failure = await pay(screen, () => payFor(plan, channel, password));
  // Whoever went back from the payment app knows that he did.
  if (failure instanceof PaymentNotCompleted) showInfoToast(failure.message);
  else if (failure) showErrorToast(failure);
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
  const failure = await pay(screen, () => payFor(plan, 'balance', password));
  if (isOutOfBeans(failure)) {
    if (await showInsufficientBeansDialog(failure.message)) await screen.load();
  } else if (failure) showErrorToast(failure);
}

async function payFor(plan: MemberPlan, channel: string, password = ''): Promise<void> {
  if (channel === 'apple_iap') return appleMembership.purchase(plan);
  if (channel === 'balance') return payWithBeans(plan, password);
  const order = await createMemberOrder(channel, plan.id);
  await payGateway.pay(order, () => isPaid(order.orderNo));
  await waitForMemberOrderPaid(order.orderNo);
}

const isPaid = async (orderNo: string) =>
  (await fetchMemberOrder(orderNo)).payStatus.toLowerCase() === 'paid';

/** Each try makes an order of its own. The one before may have been paid though nobody has heard of it. */
async function payWithBeans(plan: MemberPlan, password: string): Promise<void> {
  const { orderNo } = await createMemberOrder('balance', plan.id);
  await sendOnce({
    kind: 'membership with beans',
    content: plan.id,
    clue: orderNo,
    takesNoId: true,
    send: () => payMemberOrderByBalance(password, orderNo).then(() => true),
    find: async ({ clue }) => (await isPaid(clue).catch(passUnanswered)) || undefined,
  });
}

/** An order that the backend refuses to show is none that was paid. */
function passUnanswered(error: unknown): false {
  if (isUnanswered(error)) throw error;
  return false;
}

/** Gives what went wrong. */
async function pay(screen: MemberCentreScreen, run: () => Promise<void>): Promise<unknown> {
  const { scope } = screen;
  let failure: unknown;
  await scope.act('pay', async () => {
    try {
      await run();
    } catch (error) {
      failure = error;
      return;
    }
    if (scope.isShown) showSuccessToast('权益已开通');
    await memberService.catchUpWithPayment().catch(screen.load);
    screen.followPayment();
  });
  // The money may have arrived all the same.
  if (failure && scope.isShown) void screen.load();
  return scope.isShown ? failure : undefined;
}
