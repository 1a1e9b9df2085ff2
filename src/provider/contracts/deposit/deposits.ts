import { formatMoney, type Money } from '@/core/money';
import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import { type AppPurchase, appPayment } from '@/wallet/payments/app_payment';
import { Payments } from '@/wallet/payments/payments';
import { contractChanges, fetchDepositPayResult } from '../contracts_api';
import type { DepositPayResult } from '../deposit_records';

export const { pay: payDeposit, ...inApp } = appPayment(fetchDepositPayResult, {
  closed: () => '支付订单已关闭，如已付款请稍后刷新查看',
  timeout: '支付结果确认超时，请稍后刷新查看保证金',
});

/** The item of each payment is its contract. */
export const deposits = new Payments<AppPurchase, DepositPayResult>({
  name: 'deposit',
  ...inApp,
  succeed(result) {
    showSuccessToast(depositPaidMessage(result));
    contractChanges.notify();
  },
});

export const depositPaidMessage = ({ excess }: { excess: Money }) =>
  excess < 1 ? '保证金已缴纳' : `保证金已缴清，多付的 ${formatMoney(excess)} 已退回收益账户`;
