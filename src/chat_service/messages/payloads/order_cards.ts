import { intOf, textOf, textsIn } from '@/core/values/readers';
import { optionalTime, type Payload, readId, readPayloadData } from './payload';

/** An invitation for a provider to take a share of an order. */
export interface OrderSplitCard {
  orderId: string;
  percent: string;
  invitedAt?: number;
  slotNo: number;
  gameName: string;
  title: string;
  ownerName: string;
  estimate: string;
  invitee: string;
}

/** An offer of a package or a custom order. */
export interface OrderQuoteCard {
  quoteId: string;
  title: string;
  quoteNo: string;
  issuerType: string;
  isPackage: boolean;
  status: string;
  content: string;
  /** In yuan. */
  amount: string;
  zoneName: string;
}

/** A past step of an order. The current state must be requested. */
export interface OrderProgressCard {
  orderId: string;
  title: string;
  at?: Date;
  orderNo: string;
  action: string;
  status: string;
  content: string;
  imageUrl: string;
}

export function readOrderSplitCard(payload: Payload): OrderSplitCard | undefined {
  const data = readPayloadData(payload, 'px_order_split');
  if (!data || !readId(data.orderId) || !textOf(data.percent)) return undefined;
  return {
    ...textsIn(data, 'orderId', 'percent', 'gameName', 'title', 'ownerName', 'estimate', 'invitee'),
    invitedAt: optionalTime(data.invitedAt, 1)?.getTime(),
    slotNo: intOf(data.slotNo),
  };
}

export function readOrderQuoteCard(payload: Payload): OrderQuoteCard | undefined {
  const data = readPayloadData(payload, 'px_order_quote');
  if (!data || !readId(data.quoteId) || !textOf(data.title)) return undefined;
  return {
    ...textsIn(data, 'quoteId', 'title', 'quoteNo', 'issuerType'),
    ...textsIn(data, 'status', 'content', 'amount', 'zoneName'),
    isPackage: textOf(data.quoteKind) === 'PACKAGE',
  };
}

export function readOrderProgressCard(payload: Payload): OrderProgressCard | undefined {
  const data = readPayloadData(payload, 'px_order_progress');
  if (!data || !readId(data.orderId) || !textOf(data.title)) return undefined;
  return {
    ...textsIn(data, 'orderId', 'title', 'orderNo', 'action', 'status', 'content', 'imageUrl'),
    at: optionalTime(data.at, 1),
  };
}
