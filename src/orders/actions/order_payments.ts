import { formatBeans, type Money } from '@/core/money';
import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import { askToPay } from '@/wallet/payments/ask_to_pay';
import { Payments } from '@/wallet/payments/payments';
import { orderChanges } from '../order_changes';
import { fetchServiceOrder, payServiceOrder, undefinedIfGone } from '../orders_api';
import type { ServiceOrder } from '../service_order';

interface OrderPurchase {
  amount: Money;
  /** The payment note in the password dialog. */
  note: string;
  /** The toast after the payment. */
  paid: string;
  /** The form that has placed the order, if any. */
  form?: string;
}

/** The item of each payment is the id of its order. An order waits for its payment until it is paid or cancelled. */
export const orderPayments = new Payments<OrderPurchase, ServiceOrder>({
  name: 'order',
  outlivesRefusal: true,
  async find({ item }) {
    const order = await undefinedIfGone(fetchServiceOrder(item));
    if (!order || order.status === 'CANCELLED') return null;
    return order.payTime ? order : undefined;
  },
  async resume({ item, details: { amount, note } }) {
    const password = await askToPay({
      title: '支付服务订单',
      note: `订单金额 ${formatBeans(amount)}，${note}`,
    });
    return password ? payServiceOrder(item, password) : undefined;
  },
  succeed(order, { paid }) {
    showSuccessToast(paid);
    orderChanges.notify(order.id, order);
  },
});
