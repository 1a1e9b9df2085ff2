import { Price, type PriceLook } from '../../components/price';
import type { OrderQuote } from '../order_quote';
import { isBuyerOf } from './quote_texts';

export const QuoteAmount = ({ quote, ...look }: PriceLook & { quote: OrderQuote }) => (
  <Price amount={quote.amount} inYuan={!isBuyerOf(quote)} {...look} />
);
