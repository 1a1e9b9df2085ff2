import { formatMoney } from '@/core/money';
import { GoldBeanAmount } from '@/ui_kit/money';
import { isExternalOrder, type ServiceOrder } from '../service_order';

interface OrderTotalProps {
  order: ServiceOrder;
  iconSize?: number;
  className: string;
}

/** The price of an order, in the currency in which it was paid. */
export const OrderTotal = ({ order, iconSize, className }: OrderTotalProps) =>
  isExternalOrder(order) ? (
    <span className={`tabular-nums ${className}`}>{formatMoney(order.totalAmount)}</span>
  ) : (
    <GoldBeanAmount amount={order.totalAmount} iconSize={iconSize} className={className} />
  );
