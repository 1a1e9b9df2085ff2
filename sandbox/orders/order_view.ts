import type { Account } from '../accounts';
import { gamesIn } from '../games/games';
import { timeText, type World } from '../world';
import {
  acceptedShares,
  hasProof,
  notesOf,
  type Offer,
  type Order,
  type OrderStatus,
  worldTime,
} from './order';
import { roleIn } from './orders';
import { memberView, splitView } from './splits/views';
import { providerIncome } from './steps/money';

export const yuan = (cents: number) => cents / 100;

export const clock = (at: number | undefined): string => (at === undefined ? '' : timeText(at));

/** The service of an order in readable names. */
export function offerView(world: World, { gameId, serviceType, zoneId, name, spec }: Offer) {
  const game = gamesIn(world).find(({ id }) => id === gameId);
  return {
    gameId,
    gameName: game?.gameName ?? '',
    serviceType,
    zoneId: zoneId || null,
    zoneName: game?.zones.find(({ id }) => id === zoneId)?.zoneName ?? '',
    packageName: name,
    serviceSpec: spec,
  };
}

/** The time limit of this status, if it is the current one. */
export const deadlineOf = (world: World, order: Order, status: OrderStatus): string =>
  order.status === status && order.endsAt !== undefined
    ? clock(worldTime(order, order.endsAt, world.now()))
    : '';

/** An order as seen by one of its participants. */
export function orderView(world: World, order: Order, me: Account) {
  const viewerRole = roleIn(world, order, me);
  const isBuyer = viewerRole === 'BUYER';
  const { settled, afterSaleEndsAt, player } = order;
  return {
    id: order.id,
    orderNo: order.orderNo,
    status: order.status,
    version: order.version,
    viewerRole,
    orderSource: order.source,
    orderKind: order.offer.serviceType,
    ...offerView(world, order.offer),
    ...peopleView(order, isBuyer, me),
    ...player,
    durationText: order.offer.template ? `${order.offer.template.durationMinutes} 分钟` : '',
    scheduleText: order.scheduleText,
    buyerNote: notesOf(order),
    totalAmount: yuan(order.offer.cents),
    providerIncomeAmount: isBuyer ? 0 : yuan(providerIncome(order)),
    progress: progressOf(order),
    settled: settled !== undefined,
    settledAmount: yuan(settled?.incomes.get(me) ?? 0),
    settledAt: clock(settled?.at),
    reviewed: order.review !== undefined,
    rating: order.review?.rating ?? null,
    reviewText: order.review?.text ?? '',
    giftName: order.giftName,
    frozen: order.frozen ? '1' : '0',
    frozenReason: order.frozen?.reason ?? '',
    createTime: clock(order.createdAt),
    payTime: clock(order.paidAt),
    acceptTime: clock(order.takenAt),
    serviceStartTime: clock(order.startedAt),
    completeTime: clock(order.endedAt),
    payDeadline: deadlineOf(world, order, 'PENDING_PAYMENT'),
    hallDeadline: deadlineOf(world, order, 'HALL_OPEN'),
    autoConfirmTime: deadlineOf(world, order, 'SUBMITTED'),
    afterSaleDeadline:
      afterSaleEndsAt === undefined ? '' : clock(worldTime(order, afterSaleEndsAt, world.now())),
    proofs: order.proofs.map(({ kind, url, uploader, at }) => ({
      kind,
      url,
      uploaderUserId: uploader.id,
      uploadedAt: clock(at),
      mine: uploader === me,
    })),
    events: order.events.map(({ at, title, text }) => ({ time: clock(at), title, description: text })),
    dispute: disputeView(order, me),
    split: isBuyer ? null : splitView(world, order, me),
    splitPartners: isBuyer ? acceptedShares(order).map(({ member }) => memberView(member!)) : [],
  };
}

function peopleView(order: Order, isBuyer: boolean, me: Account) {
  const { buyer, provider, staff, group, outside } = order;
  // In the hall there is no counterpart yet.
  const counterpart = isBuyer ? provider : provider && buyer;
  return {
    buyerUserId: buyer?.id ?? '',
    customerName: buyer?.nickname ?? (outside?.buyerRef || '站外老板'),
    customerAvatar: buyer?.avatar ?? '',
    providerUserId: provider?.id ?? '',
    masterName: provider?.nickname ?? '',
    masterAvatar: provider?.avatar ?? '',
    csStaffName: staff?.nickname ?? '',
    csStaffAvatar: staff?.avatar ?? '',
    counterpartImUserId: counterpart && counterpart !== me ? counterpart.imUserId : '',
    groupNo: group?.groupNo ?? '',
    // Only members can open the group.
    groupChatId: group?.has(me) ? group.groupId : '',
  };
}

/** Derived from the provider's proofs. */
function progressOf(order: Order): number {
  if (order.settled || order.status === 'SUBMITTED') return 100;
  if (!order.startedAt) return 0;
  if (hasProof(order, order.provider!, 'finish')) return 90;
  return hasProof(order, order.provider!, 'start') ? 50 : 10;
}

function disputeView({ dispute, status }: Order, me: Account) {
  if (!dispute) return null;
  return {
    id: dispute.id,
    disputeNo: dispute.disputeNo,
    status: dispute.status,
    reason: dispute.reason,
    description: dispute.reason,
    buyerRefundAmount: yuan(dispute.refundCents),
    depositPenaltyAmount: yuan(dispute.penaltyCents),
    decisionReason: dispute.decisionReason,
    closeReason: dispute.closeReason,
    canCancel: status === 'DISPUTE' && dispute.status === 'OPEN' && dispute.applicant === me,
    version: dispute.version,
  };
}
