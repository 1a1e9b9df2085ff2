import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import { type AppPurchase, appPayment } from '../payments/app_payment';
import type { PayableOrder } from '../payments/payable_order';
import { Payments } from '../payments/payments';
import { queryRecharge } from './recharge_api';

const inApp = appPayment(queryRecharge, {
  closed: (payStatus) => `充值订单状态异常（${payStatus}）`,
  timeout: '充值结果确认超时，请稍后刷新钱包',
});
export const payRecharge = inApp.charge;

export const recharges = new Payments<AppPurchase, PayableOrder>({
  name: 'recharge',
  ...inApp,
  succeed: () => showSuccessToast('充值成功'),
});
