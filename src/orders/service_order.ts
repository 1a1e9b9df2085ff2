import { type Money, readYuan } from '@/core/money';
import { requireJsonObject } from '@/core/network';
import { readObjects } from '@/core/values/list_readers';
import { codeOf, isJsonObject, type JsonObject, readInt, textOf, textsIn } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';
import { type OrderSplit, readOrderSplit, readSplitMember, type SplitMember } from './order_split';
import { type OrderStatus, readOrderStatus } from './order_status';

/** The work that a buyer ordered, as the signed-in person sees it. */
export interface ServiceOrder {
  id: string;
  orderNo: string;
  status: OrderStatus;
  /** "BUYER", "PROVIDER", "MEMBER" for who holds a share of it, "ORDER_SERVICE". */
  viewerRole: string;
  /** Sent back with every change; the backend refuses one that was made on an older state. */
  version: number;
  orderSource: string;
  /** "COMPANION" or "COACHING". */
  serviceType: string;
  /** Finer than the service type; `isCompanionOrder` reads it. */
  orderKind: string;

  buyerUserId: string;
  customerName: string;
  customerAvatar: string;
  /** Empty while no provider has it. */
  providerUserId: string;
  providerName: string;
  providerAvatar: string;
  csStaffName: string;
  csStaffAvatar: string;
  /** The chat user id of the other party. */
  counterpartImUserId: string;
  /** Both empty until the order has a group. */
  groupNo: string;
  groupChatId: string;

  packageName: string;
  serviceSpec: string;
  gameId: string;
  gameName: string;
  zoneName: string;
  region: string;
  /** The buyer's name in the game. */
  roleName: string;
  currentRank: string;
  preference: string;
  buyerNote: string;
  durationText: string;
  scheduleText: string;

  totalAmount: Money;
  /** What the provider earns with it, and what a split divides. */
  providerIncomeAmount: Money;
  settled: boolean;
  /** What it brought to the provider who looks at it. */
  settledAmount: Money;

  /** In percent. */
  progress: number;
  proofs: OrderProof[];
  events: OrderEvent[];
  dispute: OrderDispute | undefined;
  split: OrderSplit | undefined;
  /** The other providers who serve it, for the buyer. */
  splitPartners: SplitMember[];
  /** Customer service looks into it; nothing happens by itself meanwhile. */
  frozen: boolean;
  frozenReason: string;

  reviewed: boolean;
  rating: number | undefined;
  reviewText: string;
  /** The gift that came with the review. */
  giftName: string;

  createTime: Date | undefined;
  payTime: Date | undefined;
  completeTime: Date | undefined;
  settledAt: Date | undefined;
  /** Unpaid it ends then. */
  payDeadline: Date | undefined;
  hallDeadline: Date | undefined;
  autoConfirmTime: Date | undefined;
  afterSaleDeadline: Date | undefined;
}

/** What the provider who looks at an order earns with it: his share, where it is divided. */
export function ownIncome({ providerIncomeAmount: whole, split }: ServiceOrder): Money {
  if (!split) return whole;
  const { slots, viewerRole, viewerSlotNo } = split;
  if (viewerRole === 'MEMBER') return slots.find(({ slotNo }) => slotNo === viewerSlotNo)?.amount ?? whole;
  return slots.reduce((rest, { amount }) => rest - amount, whole);
}

/** A screenshot that shows that the service began or ended. */
export interface OrderProof {
  kind: string;
  url: string;
  uploaderUserId: string;
  /** The signed-in person has uploaded it. */
  mine: boolean;
}

export interface OrderEvent {
  time: Date | undefined;
  title: string;
  description: string;
}

export interface OrderDispute {
  id: string;
  /** "OPEN", "PROCESSING", "RESOLVED", "REJECTED" or "CANCELLED". */
  status: string;
  reason: string;
  description: string;
  buyerRefundAmount: Money;
  depositPenaltyAmount: Money;
  decisionReason: string;
  closeReason: string;
  /** The signed-in person may take it back. */
  canCancel: boolean;
  /** Its own, not that of the order. */
  version: number;
}

/** A page of orders; without a cursor it is the last one. */
interface ServiceOrderPage {
  rows: ServiceOrder[];
  nextCursor: string | undefined;
}

export function readServiceOrder(json: JsonObject): ServiceOrder {
  return {
    ...textsIn(json, 'id', 'orderNo', 'buyerUserId', 'customerName', 'customerAvatar'),
    ...textsIn(json, 'providerUserId', 'csStaffName', 'csStaffAvatar'),
    providerName: textOf(json.masterName),
    providerAvatar: textOf(json.masterAvatar),
    ...textsIn(json, 'counterpartImUserId', 'groupNo', 'groupChatId', 'packageName', 'serviceSpec'),
    ...textsIn(json, 'gameId', 'gameName', 'zoneName', 'region', 'roleName', 'currentRank', 'preference'),
    ...textsIn(json, 'buyerNote', 'durationText', 'scheduleText', 'frozenReason', 'reviewText', 'giftName'),
    status: readOrderStatus(json.status),
    viewerRole: codeOf(json.viewerRole),
    version: readInt(json.version, 0),
    orderSource: codeOf(json.orderSource),
    serviceType: codeOf(json.serviceType),
    orderKind: codeOf(json.orderKind),
    totalAmount: readYuan(json.totalAmount),
    providerIncomeAmount: readYuan(json.providerIncomeAmount),
    settled: json.settled === true,
    settledAmount: readYuan(json.settledAmount),
    progress: readInt(json.progress, 0),
    proofs: readObjects(json.proofs, readOrderProof),
    events: readObjects(json.events, readOrderEvent),
    dispute: isJsonObject(json.dispute) ? readOrderDispute(json.dispute) : undefined,
    split: isJsonObject(json.split) ? readOrderSplit(json.split) : undefined,
    splitPartners: readObjects(json.splitPartners, readSplitMember),
    frozen: textOf(json.frozen) === '1',
    reviewed: json.reviewed === true,
    rating: readInt(json.rating, undefined),
    createTime: readServerTime(json.createTime),
    payTime: readServerTime(json.payTime),
    completeTime: readServerTime(json.completeTime),
    settledAt: readServerTime(json.settledAt),
    payDeadline: readServerTime(json.payDeadline),
    hallDeadline: readServerTime(json.hallDeadline),
    autoConfirmTime: readServerTime(json.autoConfirmTime),
    afterSaleDeadline: readServerTime(json.afterSaleDeadline),
  };
}

const readOrderProof = (json: JsonObject): OrderProof => ({
  ...textsIn(json, 'kind', 'url', 'uploaderUserId'),
  mine: json.mine !== false,
});

const readOrderEvent = (json: JsonObject): OrderEvent => ({
  ...textsIn(json, 'title', 'description'),
  time: readServerTime(json.time),
});

const readOrderDispute = (json: JsonObject): OrderDispute => ({
  ...textsIn(json, 'id', 'reason', 'description', 'decisionReason', 'closeReason'),
  status: codeOf(json.status),
  buyerRefundAmount: readYuan(json.buyerRefundAmount),
  depositPenaltyAmount: readYuan(json.depositPenaltyAmount),
  canCancel: json.canCancel === true,
  version: readInt(json.version, 0),
});

/** For answers that are an order. */
export const requireServiceOrder = (data: unknown): ServiceOrder =>
  readServiceOrder(requireJsonObject(data, '服务订单格式异常'));

export const readServiceOrderList = (data: unknown): ServiceOrder[] => readObjects(data, readServiceOrder);

export function readServiceOrderPage(data: unknown): ServiceOrderPage {
  const json = requireJsonObject(data, '服务订单格式异常');
  return { rows: readServiceOrderList(json.rows), nextCursor: textOf(json.nextCursor) || undefined };
}
