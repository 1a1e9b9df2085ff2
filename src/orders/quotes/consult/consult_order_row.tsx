import { Tappable } from '@/ui_kit/basics/tappable';
import ChevronIcon from '~icons/ic/round-chevron-right';
import { StatusPill } from '../../components/status_pill';
import { isEndedUnpaid, type OrderQuote, quoteDisplayTitle } from '../order_quote';
import { QuoteAmount } from './quote_amount';
import { quoteStatusOf } from './quote_texts';

/** An offer made during a consultation. */
export const ConsultOrderRow = ({ quote, onTap }: { quote: OrderQuote; onTap: () => void }) => {
  const { label, tone } = quoteStatusOf(quote);
  return (
    <Tappable
      onTap={onTap}
      className={`flex min-h-48 w-full items-center gap-8 py-8 text-start ${isEndedUnpaid(quote) ? 'text-secondary' : ''}`}
    >
      <span className="line-clamp-2 min-w-0 grow text-14 font-bold wrap-anywhere">
        {quoteDisplayTitle(quote)}
      </span>
      <QuoteAmount quote={quote} iconSize={14} className="shrink-0 text-13 font-black" />
      <StatusPill text={label} tone={tone} />
      <ChevronIcon className="size-18 shrink-0 text-tertiary" />
    </Tappable>
  );
};
