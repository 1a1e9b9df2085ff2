import type { Account } from '../../accounts';
import { refuse } from '../../routes';
import { type World, worldPart } from '../../world';
import { hour, type Offer, type OrderSource } from '../order';
import { orderRulesIn } from '../rules';

/** A consultation between a buyer and customer service, or an offer. The offers of a consultation are its children. */
export interface Quote {
  readonly id: string;
  readonly quoteNo: string;
  readonly source: Extract<OrderSource, 'HOME_CUSTOM' | 'CS_ENTRY' | 'CUSTOM_ORDER'>;
  readonly buyer: Account;
  /** The provider or staff member. */
  readonly issuer: Account;
  readonly issuerType: 'PROVIDER' | 'ORDER_SERVICE';
  readonly parent?: Quote;
  /** A consultation has a game but no price. */
  offer: Offer;
  readonly createdAt: number;
  status: 'REQUESTED' | 'SENT' | 'PAID' | 'CANCELLED' | 'EXPIRED';
  version: number;
  expiresAt: number;
  acceptedAt?: number;
  orderId: string;
  /** Undefined if it expired. Then `endReason` says so. */
  endedBy?: Account;
  endReason: string;
}

export const quotesIn = worldPart(() => new Map<string, Quote>());

/** Newest first. */
export const allQuotes = (world: World): Quote[] => [...quotesIn(world).values()].reverse();

export const isTalk = ({ source, parent }: Quote) => source === 'HOME_CUSTOM' && !parent;
export const isOpen = ({ status }: Quote) => status === 'REQUESTED' || status === 'SENT';
export const childrenOf = (world: World, quote: Quote) =>
  allQuotes(world).filter(({ parent }) => parent === quote);

export const expiryFrom = (world: World, at: number) => at + orderRulesIn(world).quoteExpireHours * hour;

type Wish = Partial<Quote> & Pick<Quote, 'source' | 'buyer' | 'issuer' | 'issuerType' | 'offer' | 'status'>;

/** Makes a new record without storing it. */
export function newQuote(world: World, wish: Wish): Quote {
  const id = wish.id ?? world.newId();
  const createdAt = wish.createdAt ?? world.now();
  return {
    id,
    quoteNo: `Q${id.slice(-10)}`,
    createdAt,
    version: 1,
    expiresAt: expiryFrom(world, createdAt),
    orderId: '',
    endReason: '',
    ...wish,
  };
}

/** The reason why a quote ended, for one of its sides. */
export function endReasonFor(me: Account, quote: Quote): string {
  const { endedBy, buyer, endReason } = quote;
  if (!endedBy) return endReason;
  const how = isTalk(quote) ? '结束咨询' : endedBy === buyer ? '取消' : '撤回';
  return `${endedBy === me ? '你' : '对方'}已${how}`;
}

/** Returns a quote that the account may access, or refuses. */
export function quoteFor(world: World, me: Account, id: string): Quote {
  const quote = quotesIn(world).get(id);
  return quote && (quote.buyer === me || quote.issuer === me) ? quote : refuse('报价单不存在');
}
