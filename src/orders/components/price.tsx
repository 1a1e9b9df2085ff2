import { formatMoney, type Money } from '@/core/money';
import { GoldBeanAmount } from '@/ui_kit/money';
import { isExternalOrder, type ServiceOrder } from '../service_order';

export interface PriceLook {
  iconSize?: number;
  className?: string;
}

interface PriceProps extends PriceLook {
  amount: Money;
  /** Shows yuan, for providers and staff. Buyers see beans. */
  inYuan?: boolean;
}

export const Price = ({ amount, inYuan, iconSize, className = '' }: PriceProps) =>
  inYuan ? (
    <span className={`tabular-nums ${className}`}>{formatMoney(amount)}</span>
  ) : (
    <GoldBeanAmount amount={amount} iconSize={iconSize} className={className} />
  );

/** The price of an order, in the currency in which it was paid. */
export const OrderTotal = ({ order, ...look }: PriceLook & { order: ServiceOrder }) => (
  <Price amount={order.totalAmount} inYuan={isExternalOrder(order)} {...look} />
);
