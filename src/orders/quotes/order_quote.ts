import { type Money, readYuan } from '@/core/money';
import { requireJsonObject } from '@/core/network';
import { intOf, type JsonObject, textOf, textsIn } from '@/core/values/readers';
import { readDateTime } from '@/core/values/times';

/** The stage before an order: a consultation with customer service, or an offer sent in a chat. */
export interface OrderQuote {
  id: string;
  quoteNo: string;
  /** "HOME_CUSTOM" for consultations and their offers, "CUSTOM_ORDER" for offers of providers. */
  orderSource: string;
  isPackage: boolean;
  /** "BUYER" or "ISSUER". */
  viewerRole: string;
  /** "REQUESTED", "SENT", "PAID", "CANCELLED" or "EXPIRED". */
  status: string;
  /** Sent with the payment. */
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
  /** 0 while there is no price. */
  amount: Money;

  buyerName: string;
  buyerAvatar: string;
  buyerImUserId: string;
  issuerName: string;
  issuerAvatar: string;
  /** Empty until a staff member is assigned. */
  issuerImUserId: string;
  csOffline: boolean;

  createTime: Date | undefined;
  /** When the staff member accepted the consultation. */
  csAcceptedTime: Date | undefined;
  expireTime: Date | undefined;
  endReason: string;
  /** The order created by the payment. */
  orderId: string;

  /** The consultation in which it was offered. */
  parentQuoteId: string;
  /** The offers made during a consultation, with the numbers of paid and pending ones. */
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

/** One invalid element fails the whole list. */
export const readOrderQuotes = (data: unknown): OrderQuote[] =>
  Array.isArray(data) ? data.map((one) => readOrderQuote(requireJsonObject(one))) : [];

/** A consultation started on the home page. */
export const isConsultSession = ({ orderSource, parentQuoteId }: OrderQuote) =>
  orderSource === 'HOME_CUSTOM' && !parentQuoteId;

/** Whether the buyer is waiting for a staff member to accept the consultation. */
export const isAwaitingReception = (quote: OrderQuote) =>
  isConsultSession(quote) && quote.status === 'REQUESTED' && !quote.csAcceptedTime;

export const isOpenQuote = ({ status }: OrderQuote) => status === 'REQUESTED' || status === 'SENT';

export const isEndedUnpaid = (quote: OrderQuote) => !isOpenQuote(quote) && quote.status !== 'PAID';

/** A provider's custom offer for one buyer. */
export const isCustomOrderQuote = ({ orderSource }: OrderQuote) => orderSource === 'CUSTOM_ORDER';

export function quoteDisplayTitle(quote: OrderQuote): string {
  if (quote.title) return quote.title;
  return isConsultSession(quote) ? `${quote.gameName}咨询` : quote.requirementText || '自定义需求';
}

/** The backend's text for buyers who wrote nothing. */
export const isPlaceholderRequirement = (quote: OrderQuote) =>
  isConsultSession(quote) &&
  (quote.requirementText.includes('「找客服」') || quote.requirementText === '订单客服在私聊中直接发单');
