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

/** In a dispute every order has one. */
export const needsGroup = (order: Order) => order.status === 'DISPUTE' || (isHeld(order) && hasGroup(order));

const peopleOf = (order: Order): Account[] =>
  [order.outside ? undefined : order.buyer, ...teamOf(order), order.staff].filter((one) => one !== undefined);

/** Those that are there from the start have a number of their own choice, under which apps keep them. */
export const openGroup = (world: World, order: Order, groupNo?: string): ChatGroup =>
  createOrderGroup(world, `订单群 ${order.orderNo}`, peopleOf(order), groupNo);

/**
 * Opens the order's group, or lets people in and out. The buyer of an order from outside comes in by
 * himself. True when the group is new.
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

/** Once the order needs its group no more. */
export function endGroup(world: World, order: Order) {
  if (!order.group || needsGroup(order)) return;
  dissolve(world, order.group);
  order.group = undefined;
}

/**
 * A card in the order's group, or in the provider's chat with the buyer, once a provider has it. It comes from
 * whoever did it, so that he alone is not told.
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

/** A card that concerns only these two. */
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
