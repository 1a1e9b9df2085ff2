/*
 * Turns an order and its shares into what the app shows of a split. Facts about the order are the
 * same for each viewer, whereas the role, the viewer's own slot and the permission to edit depend
 * on who asks. The permissions come from the same checks that guard the changes, so the app offers
 * what the server would accept.
 */
import type { Account } from '../../accounts';
import type { World } from '../../world';
import { hasProof, type Order, ownerPercent, type Share, worldTime } from '../order';
import { orderRulesIn } from '../rules';
import { shareIncome } from '../steps/money';
import { canSplit, isAdjustable, isEditable, isStalled, mostParts } from './changes';

export const memberView = ({ id, username, nickname, avatar }: Account) => ({
  userId: id,
  publicUserId: username,
  nickname,
  avatar,
});

/** The split of an order as one of its providers sees it. Null if there is none and none is possible. */
export function splitView(world: World, order: Order, me: Account) {
  const { provider, shares, status } = order;
  // An editable order without shares still gets a view, so that its owner can create the first
  // one.
  if (!provider || (!isEditable(order) && !shares.length)) return null;
  const isOwner = provider === me;
  // Undefined for the owner, who holds no slot; the fields below then fall back to null and an
  // empty status.
  const own = shares.find(({ member }) => member === me);
  return {
    orderId: order.id,
    orderNo: order.orderNo,
    ownerPercent: ownerPercent(order),
    owner: memberView(provider),
    parts: shares.length + 1,
    slots: shares.map((share) => slotView(world, order, share)),
    viewerRole: isOwner ? 'OWNER' : 'MEMBER',
    editable: isOwner && isEditable(order),
    allAccepted: shares.length > 0 && shares.every((share) => share.status === 'ACCEPTED'),
    canCreate: isOwner && canSplit(order),
    maxParts: mostParts,
    viewerSlotNo: own?.slotNo ?? null,
    viewerSlotStatus: own?.status ?? '',
    viewerProofDone: hasProof(order, me, 'finish'),
    proofTimeoutHours: orderRulesIn(world).proofTimeoutHours,
    inService: status === 'IN_SERVICE',
  };
}

function slotView(world: World, order: Order, share: Share) {
  const { id, slotNo, status, percent, member, dueAt } = share;
  // The conditions of `isStalled` without the deadline, so the app can announce the time before it
  // is reached.
  const mayStall =
    order.status === 'IN_SERVICE' && status === 'ACCEPTED' && !hasProof(order, member!, 'start');
  // Amounts are kept in cents and shown in yuan, so 3520 becomes 35.2. `dueAt` runs in the order's
  // own time and is converted to the world's clock.
  return {
    id,
    slotNo,
    status,
    percent,
    amount: shareIncome(order, percent) / 100,
    member: member ? memberView(member) : null,
    startProof: member !== undefined && hasProof(order, member, 'start'),
    finishProof: member !== undefined && hasProof(order, member, 'finish'),
    stalledReclaimable: isStalled(world, order, share),
    stalledReclaimableAt: mayStall && dueAt ? worldTime(order, dueAt, world.now()) : null,
    adjustable: isAdjustable(order, share),
  };
}
