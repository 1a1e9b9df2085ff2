/*
 * Lets the provider of an order hand parts of the income to other providers. A share goes from
 * OPEN to INVITED to ACCEPTED, and back to OPEN when the member declines, leaves or lets the
 * invitation expire; reclaiming removes it altogether. The functions change the order in place and
 * raise its version, so that views read earlier count as stale. Most leave it to the caller to
 * check that the order is editable and that the share belongs to whoever asks.
 */
import type { ChatElem } from '../../../src/platform/chat_sdk/records';
import type { Account } from '../../accounts';
import { customContent, post } from '../../chat/posts';
import { relationsIn } from '../../follows/relations';
import { gamesIn } from '../../games/games';
import { endTasks } from '../../notices/notices';
import { providerOf } from '../../providers/providers';
import { refuse } from '../../routes';
import { yuanText } from '../../wallet/books';
import type { World } from '../../world';
import { hasProof, hour, type Order, ownerPercent, ownTime, type Share } from '../order';
import { orderRulesIn } from '../rules';
import { fillGroup, postBetween } from '../steps/conversation';
import { shareIncome } from '../steps/money';
import { tellOfOrder } from '../steps/news';

/** Includes the owner's share. */
export const mostParts = 5;

/**
 * The split can change from acceptance until submission; statuses such as WAITING_ACCEPT,
 * SUBMITTED or DISPUTE lock it.
 */
export const isEditable = ({ status }: Order) => status === 'ACCEPTED' || status === 'IN_SERVICE';

/**
 * The owner needs 2 %, as a new share takes at least 1 and 1 must remain. With a limit of five
 * parts, an order that has four shares is full.
 */
export const canSplit = (order: Order): boolean =>
  isEditable(order) && order.shares.length + 1 < mostParts && ownerPercent(order) >= 2;

/** Whether a member has missed the time limit for starting. */
export const isStalled = (world: World, order: Order, share: Share): boolean =>
  order.status === 'IN_SERVICE' &&
  share.status === 'ACCEPTED' &&
  !hasProof(order, share.member!, 'start') &&
  share.dueAt !== undefined &&
  ownTime(order, world.now()) >= share.dueAt;

/** Whether the owner can reassign the share or take it back. */
export const isAdjustable = ({ status }: Order, share: Share): boolean =>
  status === 'ACCEPTED' || share.status !== 'ACCEPTED';

/**
 * Cuts new open shares from what the owner still holds; existing shares keep their percentage. An
 * owner at 60 % can give away 59 but not 60.
 */
export function split(world: World, order: Order, percents: number[]) {
  const total = percents.reduce((sum, percent) => sum + percent, 0);
  // Text that is no number arrives as NaN, which fails the integer check and is refused like 0 or
  // 1.5.
  const isSound = percents.every((percent) => Number.isInteger(percent) && percent >= 1 && percent <= 98);
  if (!percents.length || !isSound || ownerPercent(order) - total < 1) {
    refuse('每份比例需在 1%~98% 之间，且你自己至少留 1%');
  }
  if (order.shares.length + percents.length + 1 > mostParts) refuse(`一张订单最多拆成 ${mostParts} 份`);
  // Counts on from the highest number in use, because reclaiming can leave gaps: after 1 and 3
  // comes 4, where the number of shares plus one would give 3 again. The leading 0 makes the first
  // share number 1.
  const numbers = order.shares.map(({ slotNo }) => slotNo);
  for (const percent of percents) {
    const slotNo = Math.max(0, ...numbers) + 1;
    numbers.push(slotNo);
    order.shares.push({ id: world.newId(), slotNo, percent, status: 'OPEN', invitee: '', invitedAt: 0 });
  }
  order.version += 1;
}

/** Invites a provider to a share. An earlier invitation ends. */
export function offerShare(world: World, order: Order, share: Share, invitee: Account): boolean {
  // Before the service starts, an accepted share counts as adjustable, so the second condition is
  // needed to protect its member from being replaced.
  if (!isAdjustable(order, share) || share.status === 'ACCEPTED') refuse('这一份已经有人接手');
  if (!providerOf(world, invitee)) refuse('对方不是大神，不能分享');
  // Covers the current member of this share as well, so the same provider cannot be invited twice
  // in a row.
  const isInOrder = [order.buyer, order.provider, ...order.shares.map(({ member }) => member)].includes(
    invitee,
  );
  if (isInOrder) refuse('对方已经在这张订单里');
  // Must come before the assignment below, which overwrites the member who has to be told.
  dismiss(world, order, share);
  const now = world.now();
  Object.assign(share, {
    status: 'INVITED',
    member: invitee,
    invitee: invitee.nickname,
    invitedAt: now,
    dueAt: ownTime(order, now) + orderRulesIn(world).acceptTimeoutHours * hour,
  } satisfies Partial<Share>);
  order.version += 1;
  tellOfOrder(world, order, invitee, {
    receiverRole: 'PROVIDER',
    title: `${order.provider!.nickname} 邀你一起接单`,
    content: `收入分你 ${share.percent}%`,
    targetType: 'SPLIT_ACCEPT',
    actionRequired: true,
  });
  // A block by the invitee stops only the chat card. The invitation and its notice stand, and the
  // result tells the caller that no card went out.
  const isBlocked = relationsIn(world).hasBlocked(invitee, order.provider!);
  // Built after the share is updated, as the card carries the invitee and time by which it is
  // later recognised.
  const content = invitationCard(world, order, share);
  if (!isBlocked) post(world, { from: order.provider!, userId: invitee.imUserId, content });
  return !isBlocked;
}

/** The card that invites a provider to take a share. */
export function invitationCard(
  world: World,
  order: Order,
  { slotNo, percent, invitee, invitedAt }: Share,
): ChatElem {
  const data = {
    orderId: order.id,
    orderNo: order.orderNo,
    slotNo,
    percent: String(percent),
    invitee,
    invitedAt,
    gameName: gamesIn(world).find(({ id }) => id === order.offer.gameId)?.gameName ?? '',
    title: order.offer.name,
    ownerName: order.provider!.nickname,
    estimate: yuanText(shareIncome(order, percent)),
  };
  return customContent({ type: 'px_order_split', ver: 1, data });
}

export function acceptShare(world: World, me: Account, order: Order, share: Share) {
  if (share.status !== 'INVITED') refuse('这份邀请已失效');
  const runs = order.status === 'IN_SERVICE';
  share.status = 'ACCEPTED';
  // Until now `dueAt` was the end of the invitation. From here it is the deadline for the start
  // proof, or nothing while the service has not begun.
  share.dueAt = runs ? ownTime(order, world.now()) + orderRulesIn(world).proofTimeoutHours * hour : undefined;
  answer(world, me, order, { action: 'SPLIT_ACCEPT', title: `${me.nickname} 接受了分份` });
}

/** Declines or leaves a share. Only possible before the service starts. */
export function leaveShare(world: World, me: Account, order: Order, share: Share) {
  // Read before `open` resets the status, as the title below depends on it too. Someone merely
  // invited can still decline during the service.
  const wasIn = share.status === 'ACCEPTED';
  if (wasIn && order.status !== 'ACCEPTED') refuse('服务已开始，不能再退出');
  // Frees the share first, so that the group is refilled from the order without this member.
  open(share);
  answer(world, me, order, {
    action: 'SPLIT_REJECT',
    title: `${me.nickname} ${wasIn ? '退出' : '拒绝'}了分份`,
  });
}

/** Notifies only the owner of the order. */
function answer(world: World, me: Account, order: Order, step: { action: string; title: string }) {
  const owner = order.provider!;
  order.version += 1;
  endTasks(world, order.orderNo, me);
  fillGroup(world, order);
  tellOfOrder(world, order, owner, {
    receiverRole: 'PROVIDER',
    title: step.title,
    targetType: 'PROVIDER_ORDER_DETAIL',
  });
  if (!relationsIn(world).hasBlocked(owner, me)) postBetween(world, order, me, owner, step);
}

/** Ends an expired invitation. */
export function endInvitation(world: World, order: Order, share: Share) {
  // `open` clears the member, so the notice has to go out first.
  dismiss(world, order, share);
  open(share);
  order.version += 1;
  tellOfOrder(world, order, order.provider!, {
    receiverRole: 'PROVIDER',
    title: '分份邀请已超时',
    content: '对方没有回应，可以再分享给别人',
    targetType: 'PROVIDER_ORDER_DETAIL',
  });
}

/** Returns shares to the owner. */
export function reclaim(world: World, order: Order, shares: Share[]) {
  for (const share of shares) dismiss(world, order, share);
  // Builds a new array, as `shares` may be the order's own list. The group is filled afterwards,
  // when the removed members no longer belong to the order.
  order.shares = order.shares.filter((share) => !shares.includes(share));
  order.version += 1;
  fillGroup(world, order);
}

/**
 * Ends the member's tasks and tells them, but leaves the share itself to the caller. An open share
 * has no member and is skipped.
 */
function dismiss(world: World, order: Order, { member }: Share) {
  if (!member) return;
  endTasks(world, order.orderNo, member);
  tellOfOrder(world, order, member, {
    receiverRole: 'PROVIDER',
    title: '分份已收回',
    content: `${order.offer.name} 的分份已回到主接单人手里`,
    targetType: 'PROVIDER_ORDER_LIST',
    targetId: '',
  });
}

/**
 * Keeps the id, number and percentage, so the same share can be offered again.
 */
function open(share: Share) {
  Object.assign(share, { status: 'OPEN', member: undefined, invitee: '', invitedAt: 0, dueAt: undefined });
}
