import { type Money, readYuan } from '@/core/money';
import { readObjects } from '@/core/values/list_readers';
import {
  codeOf,
  intOf,
  isJsonObject,
  type JsonObject,
  readDouble,
  readInt,
  textOf,
  textsIn,
} from '@/core/values/readers';
import { readDateTime } from '@/core/values/times';

/** How a provider shares an order with others. */
export interface OrderSplit {
  /** The provider who took the order. They keep what they do not give away. */
  owner: SplitMember | undefined;
  ownerPercent: number;
  /** The shares given away. */
  slots: SplitSlot[];
  /** "OWNER" or "MEMBER". */
  viewerRole: string;
  /** The viewer's own share, if they are a member. */
  viewerSlotNo: number | undefined;
  viewerSlotStatus: string;
  editable: boolean;
  allAccepted: boolean;
  /** The owner may give away another share. */
  canCreate: boolean;
  /** The maximum number of shares, including the owner's. */
  maxParts: number;
  /** The owner may reclaim a share after this many hours without a start screenshot. */
  proofTimeoutHours: number;
  inService: boolean;
}

export interface SplitSlot {
  id: string;
  slotNo: number;
  /** "OPEN" without a member, "INVITED" or "ACCEPTED". */
  status: string;
  percent: number;
  amount: Money;
  member: SplitMember | undefined;
  startProof: boolean;
  finishProof: boolean;
  /** The member has not started in time, so the owner may reclaim the share. */
  stalledReclaimable: boolean;
  stalledReclaimableAt: Date | undefined;
  adjustable: boolean;
}

export interface SplitMember {
  userId: string;
  nickname: string;
  avatar: string;
}

export const readOrderSplit = (json: JsonObject): OrderSplit => ({
  owner: readOptionalMember(json.owner),
  ownerPercent: readDouble(json.ownerPercent, 0),
  slots: readObjects(json.slots, readSplitSlot),
  viewerRole: codeOf(json.viewerRole),
  viewerSlotNo: readInt(json.viewerSlotNo, undefined),
  viewerSlotStatus: codeOf(json.viewerSlotStatus),
  editable: json.editable === true,
  allAccepted: json.allAccepted === true,
  canCreate: json.canCreate === true,
  maxParts: intOf(json.maxParts),
  proofTimeoutHours: Math.max(intOf(json.proofTimeoutHours), 1),
  inService: json.inService === true,
});

const readSplitSlot = (json: JsonObject): SplitSlot => ({
  id: textOf(json.id),
  slotNo: intOf(json.slotNo),
  status: codeOf(json.status),
  percent: readDouble(json.percent, 0),
  amount: readYuan(json.amount),
  member: readOptionalMember(json.member),
  startProof: json.startProof === true,
  finishProof: json.finishProof === true,
  stalledReclaimable: json.stalledReclaimable === true,
  stalledReclaimableAt: readDateTime(json.stalledReclaimableAt),
  adjustable: json.adjustable !== false,
});

export const readSplitMember = (json: JsonObject): SplitMember =>
  textsIn(json, 'userId', 'nickname', 'avatar');

export const readOptionalMember = (value: unknown): SplitMember | undefined =>
  isJsonObject(value) ? readSplitMember(value) : undefined;
