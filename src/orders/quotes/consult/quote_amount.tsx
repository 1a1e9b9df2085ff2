import { formatMoney } from '@/core/money';
import { GoldBeanAmount } from '@/ui_kit/money';
import type { OrderQuote } from '../order_quote';
import { isBuyerOf } from './quote_texts';

interface QuoteAmountProps {
  quote: OrderQuote;
  iconSize?: number;
  className: string;
}

/** Buyers see beans, sellers see yuan. */
export const QuoteAmount = ({ quote, iconSize, className }: QuoteAmountProps) =>
  isBuyerOf(quote) ? (
    <GoldBeanAmount amount={quote.amount} iconSize={iconSize} className={className} />
  ) : (
    <span className={`tabular-nums ${className}`}>{formatMoney(quote.amount)}</span>
  );
