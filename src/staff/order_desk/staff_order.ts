import { type Money, readYuan } from '@/core/money';
import { readObjects, readTexts } from '@/core/values/list_readers';
import {
  codeOf,
  isJsonObject,
  type JsonObject,
  objectOf,
  readDouble,
  readInt,
  requiredText,
  textOf,
  textsIn,
} from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';
import { type OrderStatus, readOrderStatus } from '@/orders/order_status';

/** An order as customer service sees it. */
export interface StaffOrder {
  id: string;
  orderNo: string;
  /** Shows which of two answers is newer. */
  version: number;
  status: OrderStatus;
  source: string;
  /** "COMPANION" or "COACHING". */
  serviceType: string;
  gameId: string;
  gameName: string;
  packageName: string;
  serviceSpec: string;
  totalAmount: Money;

  /** Empty for an external buyer without an account. */
  buyerUserId: string;
  buyerNickname: string;
  buyerAvatar: string;
  /** Empty until a provider takes the order. */
  providerUserId: string;
  providerName: string;
  providerAvatar: string;

  zoneName: string;
  region: string;
  /** The buyer's name in the game. */
  roleName: string;
  currentRank: string;
  preference: string;
  scheduleText: string;
  buyerNote: string;

  createTime: Date | undefined;
  payTime: Date | undefined;
  /** The system publishes the order at this time if staff have not. */
  csDispatchDeadline: Date | undefined;
  hallPublishTime: Date | undefined;
  hallDeadline: Date | undefined;
  grabTime: Date | undefined;
  /** "AUTO" when the system chose the provider. */
  grabSource: string;

  groupNo: string;
  groupChatId: string;
  /** The number of the order where it was placed. */
  externalOrderNo: string;
  /** An external payment still has to be refunded there. */
  externalRefundPending: boolean;
  /** The entry can still be withdrawn. */
  cancellable: boolean;
  /** Automatic steps are paused. */
  frozen: boolean;
  frozenReason: string;
  frozenTime: Date | undefined;

  proofs: StaffOrderProof[];
  events: StaffOrderEvent[];
  dispute: StaffOrderDispute | undefined;
  team: StaffOrderTeam | undefined;
}

/** The part of an external payment that has to be refunded: all of it, unless a verdict said otherwise. */
export const externalRefundOf = ({ dispute, totalAmount }: StaffOrder): Money =>
  dispute?.status === 'RESOLVED' ? dispute.buyerRefundAmount : totalAmount;

/** The providers who share an order. */
export interface StaffOrderTeam {
  allAccepted: boolean;
  members: StaffOrderTeamMember[];
}

export interface StaffOrderTeamMember {
  slotNo: number;
  /** The provider who took the order. */
  owner: boolean;
  status: string;
  nickname: string;
  avatar: string;
  percent: number;
  amount: Money | undefined;
  startProof: boolean;
  finishProof: boolean;
}

export interface StaffOrderEvent {
  title: string;
  description: string;
  time: Date | undefined;
}

export interface StaffOrderProof {
  kind: string;
  url: string;
  uploadedAt: Date | undefined;
}

export interface StaffOrderDispute {
  disputeNo: string;
  status: string;
  /** "BUYER" or "PROVIDER". */
  applicantRole: string;
  reason: string;
  description: string;
  evidenceUrls: string[];
  buyerRefundAmount: Money;
  providerSettlementAmount: Money;
  decisionReason: string;
  closeReason: string;
  createTime: Date | undefined;
}

/** The open tasks of the signed-in staff member. */
export interface StaffOrderSummary {
  pendingDispatch: number;
  hallOpen: number;
  inProgress: number;
  submitted: number;
  disputes: number;
  /** In seconds, from payment to publication. Undefined without data. */
  averageFirstHandling: number | undefined;
  sampleCount: number;
  /** Orders that the system had to publish. */
  dispatchTimeouts: number;
}

/** Stricter than `readFlag`: 1 is not true here. */
const isTrue = (value: unknown) => textOf(value).toLowerCase() === 'true';

export const readStaffOrder = (json: JsonObject): StaffOrder => ({
  id: requiredText(json.id, '订单主键'),
  ...textsIn(json, 'orderNo', 'gameId', 'gameName', 'packageName', 'serviceSpec', 'buyerUserId'),
  ...textsIn(json, 'buyerNickname', 'buyerAvatar', 'providerUserId'),
  providerName: textOf(json.masterName),
  providerAvatar: textOf(json.masterAvatar),
  ...textsIn(json, 'zoneName', 'region', 'roleName', 'currentRank', 'preference', 'scheduleText'),
  ...textsIn(json, 'buyerNote', 'grabSource', 'groupNo', 'groupChatId', 'externalOrderNo', 'frozenReason'),
  version: readInt(json.version, 0),
  status: readOrderStatus(json.status),
  source: codeOf(json.orderSource),
  serviceType: codeOf(json.serviceType),
  totalAmount: readYuan(json.totalAmount),
  createTime: readServerTime(json.createTime),
  payTime: readServerTime(json.payTime),
  csDispatchDeadline: readServerTime(json.csDispatchDeadline),
  hallPublishTime: readServerTime(json.hallPublishTime),
  hallDeadline: readServerTime(json.hallDeadline),
  grabTime: readServerTime(json.grabTime),
  externalRefundPending: isTrue(json.externalRefundPending),
  cancellable: isTrue(json.cancellable),
  frozen: textOf(json.frozen) === '1',
  frozenTime: readServerTime(json.frozenTime),
  proofs: readObjects(json.proofs, ({ kind, url, uploadedAt }) => ({
    kind: codeOf(kind),
    url: textOf(url),
    uploadedAt: readServerTime(uploadedAt),
  })),
  events: readObjects(json.events, (event) => ({
    ...textsIn(event, 'title', 'description'),
    time: readServerTime(event.time),
  })),
  dispute: isJsonObject(json.dispute) ? readDispute(json.dispute) : undefined,
  team: isJsonObject(json.split) ? readTeam(json.split) : undefined,
});

const readDispute = (json: JsonObject): StaffOrderDispute => ({
  ...textsIn(json, 'disputeNo', 'reason', 'description', 'decisionReason', 'closeReason'),
  status: codeOf(json.status),
  applicantRole: codeOf(json.applicantRole),
  evidenceUrls: readTexts(json.evidenceUrls),
  buyerRefundAmount: readYuan(json.buyerRefundAmount),
  providerSettlementAmount: readYuan(json.providerSettlementAmount),
  createTime: readServerTime(json.createTime),
});

const readTeam = (json: JsonObject): StaffOrderTeam => ({
  allAccepted: isTrue(json.allAccepted),
  members: readObjects(json.members, (member) => ({
    ...textsIn(objectOf(member.user), 'nickname', 'avatar'),
    slotNo: readInt(member.slotNo, 0),
    owner: isTrue(member.owner),
    status: codeOf(member.status),
    percent: readDouble(member.percent, 0),
    amount: member.amount == null ? undefined : readYuan(member.amount),
    startProof: isTrue(member.startProof),
    finishProof: isTrue(member.finishProof),
  })),
});

export const readStaffOrderSummary = (json: JsonObject): StaffOrderSummary => ({
  pendingDispatch: readInt(json.pendingDispatchCount, 0),
  hallOpen: readInt(json.hallOpenCount, 0),
  inProgress: readInt(json.inProgressCount, 0),
  submitted: readInt(json.submittedCount, 0),
  disputes: readInt(json.disputeCount, 0),
  averageFirstHandling: readInt(json.averageFirstHandlingSeconds30d, undefined),
  sampleCount: readInt(json.firstHandlingSampleCount30d, 0),
  dispatchTimeouts: readInt(json.dispatchTimeoutCount30d, 0),
});
