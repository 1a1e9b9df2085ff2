/*
 * Exposes the splitting of orders to the app. Calls by the owner and by a member both pass through
 * `editableOrder`, which finds the order for that role and refuses it once the split is locked;
 * the rules for a single share follow, and then the change itself. Most calls answer with the
 * split as the caller now sees it. The card states are the exception: they change nothing and also
 * answer for orders that are closed or unknown.
 */
import { repeatable } from '../../repeats';
import { type Call, refuse } from '../../routes';
import { accountWithAnyId } from '../../user/public_user';
import type { World } from '../../world';
import type { Order, Share } from '../order';
import { checkVersion, orderFor, ordersIn } from '../orders';
import {
  acceptShare,
  isAdjustable,
  isEditable,
  isStalled,
  leaveShare,
  offerShare,
  reclaim,
  split,
} from './changes';
import { memberView, splitView } from './views';

/** The split after a change, as its author sees it. */
const answer = ({ world, me }: Call, order: Order) => splitView(world, order, me);

/**
 * The role limits who may call: a member cannot reach the owner's changes, nor the owner those of
 * a member.
 */
function editableOrder({ world, me, param }: Call, role: 'PROVIDER' | 'MEMBER'): Order {
  const order = orderFor(world, me, param('id'), [role]);
  return isEditable(order) ? order : refuse('订单已提交完成或已结束，分配已锁定');
}

/**
 * Compares as text, since the number comes from the path. A share that was reclaimed in the
 * meantime ends in the refusal.
 */
const shareIn = (order: Order, slotNo: string): Share =>
  order.shares.find((share) => String(share.slotNo) === slotNo) ?? refuse('这一份已不存在');

/**
 * The share must still belong to the caller, so someone whose invitation was replaced cannot
 * answer for the new invitee.
 */
function ownShare(call: Call): [Order, Share] {
  const order = editableOrder(call, 'MEMBER');
  const share = shareIn(order, call.param('slotNo'));
  return share.member === call.me ? [order, share] : refuse('这份邀请已失效');
}

export const splitRoutes = repeatable({
  'POST /app/order-splits/card-states': ({ world, me, sent }) => {
    const cards = Array.isArray(sent.cards) ? (sent.cards as Record<string, unknown>[]) : [];
    // Answers in the order of the cards sent, one state for each, so the app can match them by
    // position.
    return cards.map((card) => ({ state: cardState(world, me, card) }));
  },

  'POST /app/order-splits/:id': (call) => {
    const order = editableOrder(call, 'PROVIDER');
    checkVersion(order, call.int('version'));
    const percents = call.texts('percents').map(Number);
    split(call.world, order, percents);
    return answer(call, order);
  },

  'POST /app/order-splits/:id/cancel': (call) => {
    const order = editableOrder(call, 'PROVIDER');
    // Before the service starts, accepted shares can be cancelled too; afterwards a single
    // accepted one blocks the whole cancellation.
    if (!order.shares.every((share) => isAdjustable(order, share))) refuse('已有大神在服务，不能取消拆分');
    reclaim(call.world, order, order.shares);
    return answer(call, order);
  },

  'POST /app/order-splits/:id/slots/:slotNo/share': (call) => {
    const { world, text, param } = call;
    const order = editableOrder(call, 'PROVIDER');
    const invitee = accountWithAnyId(world, text('inviteePublicUserId'));
    // False if the invitee has blocked the owner: the invitation exists, but no card was posted.
    const cardSent = offerShare(world, order, shareIn(order, param('slotNo')), invitee);
    return { plan: answer(call, order), invitee: memberView(invitee), cardSent };
  },

  'POST /app/order-splits/:id/slots/:slotNo/reclaim': (call) => {
    const order = editableOrder(call, 'PROVIDER');
    const share = shareIn(order, call.param('slotNo'));
    if (!isAdjustable(order, share)) refuse('对方已接受，不能收回');
    reclaim(call.world, order, [share]);
    return answer(call, order);
  },

  'POST /app/order-splits/:id/slots/:slotNo/reclaim-stalled': (call) => {
    const order = editableOrder(call, 'PROVIDER');
    const share = shareIn(order, call.param('slotNo'));
    // Complements the plain reclaim, which refuses accepted shares during the service. This one
    // takes just those, once the deadline has passed without a start proof.
    if (!isStalled(call.world, order, share)) refuse('对方已上传开始截图或还没超时，不能收回');
    reclaim(call.world, order, [share]);
    return answer(call, order);
  },

  'POST /app/order-splits/:id/slots/:slotNo/accept': (call) => {
    const [order, share] = ownShare(call);
    acceptShare(call.world, call.me, order, share);
    return answer(call, order);
  },

  'POST /app/order-splits/:id/slots/:slotNo/reject': (call) => {
    const [order, share] = ownShare(call);
    // Returns no split, as the caller has just left it.
    leaveShare(call.world, call.me, order, share);
  },
});

/** The current state of the invitation on a card. */
function cardState(world: World, me: Call['me'], card: Record<string, unknown>): string {
  const order = ordersIn(world).get(String(card.orderId));
  // Cards may hold the number as text or as a number. A missing one becomes NaN, which matches no
  // share.
  const share = order?.shares.find(({ slotNo }) => slotNo === Number(card.slotNo));
  const isForViewer = order && (order.provider === me || share?.member === me);
  // Slot numbers can be used again, so the invitee and time tell invitations apart. A card that
  // lacks either is not checked for it.
  const isSameInvitation =
    (!card.invitee || card.invitee === share?.invitee) &&
    (!card.invitedAt || String(card.invitedAt) === String(share?.invitedAt));
  if (!isForViewer || !share || !isSameInvitation) return 'INVALID';
  // Tested before the order's status, so an accepted card stays ACCEPTED after the order is
  // closed.
  if (share.status === 'ACCEPTED') return 'ACCEPTED';
  return isEditable(order) ? 'PENDING' : 'ORDER_CLOSED';
}
