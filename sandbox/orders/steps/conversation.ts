import type { Account } from '../../accounts';
import { createOrderGroup } from '../../chat/groups/changes/creation';
import { admit } from '../../chat/groups/changes/joining';
import { dissolve, expel } from '../../chat/groups/changes/leaving';
import type { ChatGroup } from '../../chat/groups/group';
import { customContent, platformSenders, post } from '../../chat/posts';
import type { World } from '../../world';
import { isHeld, type Order, teamOf } from '../order';
import type { Step } from './step';

const sourcesWithGroup = ['HOME_DISPATCH', 'HOME_CUSTOM', 'CS_ENTRY', 'EXTERNAL_CHANNEL'];

const hasGroup = ({ source }: Order) => sourcesWithGroup.includes(source);

/** Every order in a dispute has a group. */
export const needsGroup = (order: Order) => order.status === 'DISPUTE' || (isHeld(order) && hasGroup(order));

const peopleOf = (order: Order): Account[] =>
  [order.outside ? undefined : order.buyer, ...teamOf(order), order.staff].filter((one) => one !== undefined);

/** Seeded groups have a fixed number, as apps cache them by it. */
export const openGroup = (world: World, order: Order, groupNo?: string): ChatGroup =>
  createOrderGroup(world, `订单群 ${order.orderNo}`, peopleOf(order), groupNo);

/**
 * Creates the group of an order or updates its members. Buyers of external orders join by themselves. Returns whether
 * the group is new.
 */
export function fillGroup(world: World, order: Order): boolean {
  if (!needsGroup(order)) return false;
  const { group } = order;
  if (!group) {
    order.group = openGroup(world, order);
    return true;
  }
  const people = peopleOf(order);
  admit(world, group, people);
  const strangers = group.members().filter((one) => !people.includes(one) && one !== order.buyer);
  if (strangers.length) expel(world, group, strangers);
  return false;
}

/** Dissolves the group. */
export function endGroup(world: World, order: Order) {
  if (!order.group || needsGroup(order)) return;
  dissolve(world, order.group);
  order.group = undefined;
}

/**
 * Posts a progress card to the order's group, or to the chat of provider and buyer. Its sender is whoever made the
 * step, so that they are not notified.
 */
export function postProgress(world: World, order: Order, { by, ...step }: Step) {
  const { group, buyer, provider } = order;
  const content = progressCard(world, order, step);
  if (group) {
    const from = by && group.members().includes(by) ? by : platformSenders.admin;
    post(world, { from, groupId: group.groupId, content });
  } else if (order.takenAt && buyer && provider && !hasGroup(order)) {
    const from = by === buyer ? buyer : provider;
    post(world, { from, userId: (from === buyer ? provider : buyer).imUserId, content });
  }
}

/** Posts a progress card to a private chat. */
export const postBetween = (world: World, order: Order, from: Account, to: Account, step: Step) =>
  post(world, { from, userId: to.imUserId, content: progressCard(world, order, step) });

export function progressCard(world: World, order: Order, { action, title, text, at }: Step) {
  const { id, orderNo, status, offer, buyer, provider, proofs } = order;
  return customContent({
    type: 'px_order_progress',
    ver: 1,
    data: {
      orderId: id,
      orderNo,
      title,
      action,
      status,
      content: text || offer.name,
      imageUrl: action === 'PROOF' ? proofs.at(-1)?.url : '',
      buyerIm: buyer?.imUserId ?? '',
      providerIm: provider?.imUserId ?? '',
      at: at ?? world.now(),
    },
  });
}
