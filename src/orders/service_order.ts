import { type Money, readYuan } from '@/core/money';
import { requireJsonObject } from '@/core/network';
import { readObjects } from '@/core/values/list_readers';
import { codeOf, isJsonObject, type JsonObject, readInt, textOf, textsIn } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';
import { type OrderSplit, readOrderSplit, readSplitMember, type SplitMember } from './order_split';
import { type OrderStatus, readOrderStatus } from './order_status';

/** An order as the signed-in user sees it. */
export interface ServiceOrder {
  id: string;
  orderNo: string;
  status: OrderStatus;
  /** "BUYER", "PROVIDER", "MEMBER" (of a split) or "ORDER_SERVICE". */
  viewerRole: string;
  /** Sent with every change. The backend refuses an outdated one. */
  version: number;
  orderSource: string;
  /** "COMPANION" or "COACHING". */
  serviceType: string;
  /** More specific than the service type. See `isCompanionOrder`. */
  orderKind: string;

  buyerUserId: string;
  customerName: string;
  customerAvatar: string;
  /** Empty until a provider takes the order. */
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
  /** The provider's income from the order, which a split divides. */
  providerIncomeAmount: Money;
  settled: boolean;
  /** What the viewing provider has earned. */
  settledAmount: Money;

  /** In percent. */
  progress: number;
  proofs: OrderProof[];
  events: OrderEvent[];
  dispute: OrderDispute | undefined;
  split: OrderSplit | undefined;
  /** The other providers, for the buyer's view. */
  splitPartners: SplitMember[];
  /** Customer service is checking the order, so automatic steps are paused. */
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
  /** An unpaid order is closed at this time. */
  payDeadline: Date | undefined;
  hallDeadline: Date | undefined;
  autoConfirmTime: Date | undefined;
  afterSaleDeadline: Date | undefined;
}

/** Placed and paid on another platform, so the price is not in gold beans. */
export const isExternalOrder = ({ orderSource }: ServiceOrder) => orderSource === 'EXTERNAL_CHANNEL';

/** The income of the viewing provider: only their share if the order is split. */
export function ownIncome({ providerIncomeAmount: whole, split }: ServiceOrder): Money {
  if (!split) return whole;
  const { slots, viewerRole, viewerSlotNo } = split;
  if (viewerRole === 'MEMBER') return slots.find(({ slotNo }) => slotNo === viewerSlotNo)?.amount ?? whole;
  return slots.reduce((rest, { amount }) => rest - amount, whole);
}

/** A screenshot of the start or the end of the service. */
export interface OrderProof {
  kind: string;
  url: string;
  uploaderUserId: string;
  /** Uploaded by the viewer. */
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
  /** The viewer may withdraw it. */
  canCancel: boolean;
  /** The version of the dispute, not of the order. */
  version: number;
}

/** A page of orders. The last page has no cursor. */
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

export const requireServiceOrder = (data: unknown): ServiceOrder =>
  readServiceOrder(requireJsonObject(data, '服务订单格式异常'));

export const readServiceOrderList = (data: unknown): ServiceOrder[] => readObjects(data, readServiceOrder);

export function readServiceOrderPage(data: unknown): ServiceOrderPage {
  const json = requireJsonObject(data, '服务订单格式异常');
  return { rows: readServiceOrderList(json.rows), nextCursor: textOf(json.nextCursor) || undefined };
}
