import type { World } from '../../world';
import { hasProof, isEnded, notesOf, type Order, ownerPercent } from '../order';
import { clock, deadlineOf, offerView, yuan } from '../order_view';
import { providerIncome, shareIncome } from '../steps/money';

/** Customer service can withdraw its own entries until a provider takes them. */
export const isWithdrawable = ({ status, source }: Order) =>
  status === 'HALL_OPEN' && ['EXTERNAL_CHANNEL', 'CS_ENTRY'].includes(source);

/** An order as customer service sees it. */
export function deskView(world: World, order: Order) {
  const { buyer, provider, outside, group, frozen, dispute } = order;
  return {
    id: order.id,
    orderNo: order.orderNo,
    version: order.version,
    status: order.status,
    orderSource: order.source,
    ...offerView(world, order.offer),
    totalAmount: yuan(order.offer.cents),
    buyerUserId: buyer?.id ?? '',
    buyerNickname: buyer?.nickname ?? outside?.buyerRef ?? '',
    buyerAvatar: buyer?.avatar ?? '',
    providerUserId: provider?.id ?? '',
    masterName: provider?.nickname ?? '',
    masterAvatar: provider?.avatar ?? '',
    ...order.player,
    scheduleText: order.scheduleText,
    buyerNote: notesOf(order),
    createTime: clock(order.createdAt),
    payTime: clock(order.paidAt),
    csDispatchDeadline: deadlineOf(world, order, 'PENDING_DISPATCH'),
    hallPublishTime: clock(order.publishedAt),
    hallDeadline: deadlineOf(world, order, 'HALL_OPEN'),
    grabTime: clock(order.takenAt),
    grabSource: order.takenAt ? 'GRAB' : '',
    groupNo: group?.groupNo ?? '',
    groupChatId: group?.groupId ?? '',
    externalOrderNo: outside?.orderNo ?? '',
    frozen: frozen ? '1' : '0',
    frozenReason: frozen?.reason ?? '',
    frozenTime: clock(frozen?.at),
    cancellable: isWithdrawable(order),
    externalRefundPending: order.outsideRefundCents > 0,
    proofs: order.proofs.map(({ kind, url, at }) => ({ kind, url, uploadedAt: clock(at) })),
    events: order.events
      .map(({ at, title, text }) => ({ time: clock(at), title, description: text }))
      .reverse(),
    dispute: dispute && {
      id: dispute.id,
      disputeNo: dispute.disputeNo,
      status: dispute.status,
      applicantRole: dispute.applicant === buyer ? 'BUYER' : 'PROVIDER',
      reason: dispute.reason,
      description: '',
      evidenceUrls: dispute.evidenceUrls,
      buyerRefundAmount: yuan(dispute.refundCents),
      providerSettlementAmount: order.settled ? yuan(providerIncome(order)) : 0,
      decisionReason: dispute.decisionReason,
      closeReason: dispute.closeReason,
      createTime: clock(dispute.createdAt),
    },
    split: order.shares.length ? teamView(order) : null,
  };
}

function teamView(order: Order) {
  const { provider, shares } = order;
  const own = ownerPercent(order);
  const parts = [
    { slotNo: 0, status: 'OWNER' as const, percent: own, member: provider },
    ...shares.map(({ slotNo, status, percent, member }) => ({ slotNo, status, percent, member })),
  ];
  return {
    allAccepted: shares.every(({ status }) => status === 'ACCEPTED'),
    members: parts.map(({ slotNo, status, percent, member }) => ({
      slotNo,
      owner: status === 'OWNER',
      status,
      user: member && { nickname: member.nickname, avatar: member.avatar },
      percent,
      amount: yuan(shareIncome(order, percent)),
      startProof: member !== undefined && hasProof(order, member, 'start'),
      finishProof: member !== undefined && hasProof(order, member, 'finish'),
    })),
  };
}

/** Open orders, and ended ones with a pending external refund. */
export const needsCare = (order: Order) => !isEnded(order) || order.outsideRefundCents > 0;
