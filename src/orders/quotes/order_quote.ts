import { type Money, readYuan } from '@/core/money';
import { requireJsonObject } from '@/core/network';
import { intOf, type JsonObject, textOf, textsIn } from '@/core/values/readers';
import { readDateTime } from '@/core/values/times';

/** What comes before an order: a talk with customer service, or an offer that somebody sent in a chat. */
export interface OrderQuote {
  id: string;
  quoteNo: string;
  /** "HOME_CUSTOM" for talks with customer service and what is offered in them, "CUSTOM_ORDER" for offers of providers. */
  orderSource: string;
  isPackage: boolean;
  /** "BUYER" or "ISSUER". */
  viewerRole: string;
  /** "REQUESTED", "SENT", "PAID", "CANCELLED" or "EXPIRED". */
  status: string;
  /** Sent back with the payment. */
  version: number;

  gameId: string;
  gameName: string;
  serviceType: string;
  zoneId: string;
  zoneName: string;
  requirementText: string;
  title: string;
  description: string;
  serviceSpec: string;
  /** 0 as long as there is no price. */
  amount: Money;

  buyerName: string;
  buyerAvatar: string;
  buyerImUserId: string;
  issuerName: string;
  issuerAvatar: string;
  /** Empty while nobody of customer service was found. */
  issuerImUserId: string;
  csOffline: boolean;

  createTime: Date | undefined;
  /** When customer service received the buyer. */
  csAcceptedTime: Date | undefined;
  expireTime: Date | undefined;
  endReason: string;
  /** The order that its payment made. */
  orderId: string;

  /** The talk in which it was offered. */
  parentQuoteId: string;
  /** What was offered in a talk, and how much of that is paid or waits for it. */
  children: OrderQuote[];
  sentCount: number;
  paidCount: number;
  pendingCount: number;
}

export const readOrderQuote = (json: JsonObject): OrderQuote => ({
  ...textsIn(json, 'id', 'quoteNo', 'orderSource', 'viewerRole', 'status', 'gameId', 'gameName'),
  ...textsIn(json, 'serviceType', 'zoneId', 'zoneName', 'requirementText', 'title', 'description'),
  ...textsIn(json, 'serviceSpec', 'buyerName', 'buyerAvatar', 'buyerImUserId', 'issuerName', 'issuerAvatar'),
  ...textsIn(json, 'issuerImUserId', 'endReason', 'orderId', 'parentQuoteId'),
  isPackage: textOf(json.quoteKind) === 'PACKAGE',
  version: intOf(json.version),
  amount: readYuan(json.amount),
  csOffline: json.csOffline === true,
  createTime: readDateTime(json.createTime),
  csAcceptedTime: readDateTime(json.csAcceptedTime),
  expireTime: readDateTime(json.expireTime),
  children: readOrderQuotes(json.children),
  sentCount: intOf(json.sentCount),
  paidCount: intOf(json.paidCount),
  pendingCount: intOf(json.pendingCount),
});

/** One bad element fails the whole list. */
export const readOrderQuotes = (data: unknown): OrderQuote[] =>
  Array.isArray(data) ? data.map((one) => readOrderQuote(requireJsonObject(one))) : [];

/** A talk with customer service that began on the home page. */
export const isConsultSession = ({ orderSource, parentQuoteId }: OrderQuote) =>
  orderSource === 'HOME_CUSTOM' && !parentQuoteId;

/** Customer service has not received the buyer yet. */
export const isAwaitingReception = (quote: OrderQuote) =>
  isConsultSession(quote) && quote.status === 'REQUESTED' && !quote.csAcceptedTime;

export const isOpenQuote = ({ status }: OrderQuote) => status === 'REQUESTED' || status === 'SENT';

export const isEndedUnpaid = (quote: OrderQuote) => !isOpenQuote(quote) && quote.status !== 'PAID';

/** What a provider made for one buyer. */
export const isCustomOrderQuote = ({ orderSource }: OrderQuote) => orderSource === 'CUSTOM_ORDER';

export function quoteDisplayTitle(quote: OrderQuote): string {
  if (quote.title) return quote.title;
  return isConsultSession(quote) ? `${quote.gameName}咨询` : quote.requirementText || '自定义需求';
}

/** The backend writes this where the buyer has said nothing. */
export const isPlaceholderRequirement = (quote: OrderQuote) =>
  isConsultSession(quote) &&
  (quote.requirementText.includes('「找客服」') || quote.requirementText === '订单客服在私聊中直接发单');
