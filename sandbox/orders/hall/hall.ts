import type { Account } from '../../accounts';
import { createHall } from '../../chat/groups/changes/creation';
import { customContent, platformSenders, post } from '../../chat/posts';
import { sendNotice } from '../../notices/notices';
import { type World, worldPart } from '../../world';
import type { Order } from '../order';
import { providersFor } from './matching';

/** An app in the hall polls at least once a minute. */
const presence = 120_000;
const noticePause = 600_000;

export const hallIn = worldPart((world) => ({
  group: createHall(world, '接单大厅'),
  /** When each provider last polled, and was last notified. */
  seen: new Map<Account, number>(),
  told: new Map<Account, number>(),
}));

export const peopleInHall = (world: World): Account[] =>
  [...hallIn(world).seen].filter(([, at]) => world.now() - at < presence).map(([account]) => account);

/** Announces in the hall that an order was opened or closed. */
export function signalHall(world: World, { id, offer }: Order, event: 'OPEN' | 'CLOSED') {
  const { gameId, serviceType } = offer;
  post(world, {
    from: platformSenders.admin,
    groupId: hallIn(world).group.groupId,
    content: customContent({
      schema: 'orvendi.hall.signal.v1',
      orderId: id,
      event,
      gameId,
      serviceType,
    }),
  });
}

/** Notifies providers outside the hall, but not too often. */
export function callProviders(world: World, order: Order) {
  const { told } = hallIn(world);
  const now = world.now();
  const inHall = peopleInHall(world);
  for (const { account } of providersFor(world, order)) {
    if (inHall.includes(account) || now - (told.get(account) ?? 0) < noticePause) continue;
    told.set(account, now);
    sendNotice(world, account, {
      domain: 'ORDER',
      receiverRole: 'PROVIDER',
      bizType: order.status,
      bizNo: order.orderNo,
      title: '接单大厅有新订单',
      content: `${order.offer.name}，先到先得`,
      targetType: 'PROVIDER_ORDER_HALL',
    });
  }
}
