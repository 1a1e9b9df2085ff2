import { formatMoney, type Money } from '@/core/money';
import { type EarlierTry, findSent, sendOnce } from '@/core/network';
import { PaymentMethodIcon, paymentPromise } from '@/ui_kit/chips/payment_method';
import { markPlace } from '@/ui_kit/navigation';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { showInfoToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { askToPay } from '@/wallet/payments/ask_to_pay';
import { alipayFirst } from '@/wallet/payments/pay_channel';
import { PaymentNotCompleted, payGateway } from '@/wallet/payments/pay_gateway';
import { pollUntilPaid } from '@/wallet/payments/poll_until_paid';
import {
  contractChanges,
  createDepositPayOrder,
  fetchDepositPayChannels,
  fetchDepositPayResult,
} from '../contracts_api';
import { type ContractDeposit, depositAmountDue } from '../deposit_records';

export interface DepositPayOutcome {
  /** There was nothing to pay any more. */
  fullyPaid: boolean;
  excess: Money;
}

/**
 * Lets a provider pay what is missing in a deposit. Nothing when he thought better of it; what went wrong is
 * thrown. To be run as an action of the screen, which a second tap does not start again.
 */
export async function runDepositPayment(
  scope: ScreenScope,
  deposit: ContractDeposit,
): Promise<DepositPayOutcome | undefined> {
  const isStillHere = markPlace();
  const [channels, arrived] = await Promise.all([
    fetchDepositPayChannels(),
    findSent(kindOf(deposit.contractNo), findPayment),
  ]);
  if (arrived) contractChanges.tell();
  if (arrived || !isStillHere()) return arrived;
  if (!channels.length) {
    showWarningToast('暂未开放保证金在线缴纳，请联系平台客服');
    return undefined;
  }
  const channel = await showOptionSheet({
    title: '选择支付方式',
    options: alipayFirst(channels).map((value) => ({
      value,
      title: value.name,
      subtitle: paymentPromise(value.code),
      leading: <PaymentMethodIcon code={value.code} size={28} />,
    })),
  });
  if (!channel || !scope.isShown) return undefined;
  const password = await askToPay({
    title: '缴纳保证金',
    note: `验证资金密码后跳转${channel.name}付款，按人民币计入保证金`,
    details: [
      ['合同号', deposit.contractNo],
      ['本次缴纳', formatMoney(depositAmountDue(deposit))],
      ['支付方式', channel.name],
      ['服务方向', `${deposit.scopes.length} 个`],
    ],
  });
  if (!password || !scope.isShown) return undefined;
  try {
    return await pay(scope, deposit.contractNo, channel.code, password);
  } catch (error) {
    if (!(error instanceof PaymentNotCompleted)) throw error;
    if (scope.isShown) showInfoToast(error.message);
    return undefined;
  }
}

const kindOf = (contractNo: string) => `deposit ${contractNo}`;

/** Who closed the app while the payment app was open may have paid all the same. */
async function findPayment({ clue: orderNo }: EarlierTry<string>): Promise<DepositPayOutcome | undefined> {
  const { payStatus, excess } = await fetchDepositPayResult(orderNo);
  return payStatus === 'paid' ? { fullyPaid: false, excess } : undefined;
}

async function pay(
  scope: ScreenScope,
  contractNo: string,
  channel: string,
  password: string,
): Promise<DepositPayOutcome | undefined> {
  const order = await createDepositPayOrder(contractNo, channel, password);
  // Whoever has left may have changed to another account.
  if (!scope.isShown) return undefined;
  if (!order.paymentRequired) return { fullyPaid: true, excess: 0 };
  const fetchResult = () => fetchDepositPayResult(order.orderNo);
  const outcome = await sendOnce({
    kind: kindOf(contractNo),
    content: contractNo,
    clue: order.orderNo,
    takesNoId: true,
    async send() {
      await payGateway.pay(order, async () => (await fetchResult()).payStatus === 'paid');
      const { excess } = await pollUntilPaid(fetchResult, {
        closed: () => '支付订单已关闭，如已付款请稍后刷新查看',
        timeout: '支付结果确认超时，请稍后刷新查看保证金',
      });
      return { fullyPaid: false, excess };
    },
    find: findPayment,
  });
  contractChanges.tell();
  return outcome;
}

export function depositPaidMessage({ fullyPaid, excess }: DepositPayOutcome): string {
  if (fullyPaid) return '保证金已足额，无需再缴纳';
  if (excess < 1) return '保证金已缴纳';
  return `保证金已缴清，多付的 ${formatMoney(excess)} 已退回收益账户`;
}
