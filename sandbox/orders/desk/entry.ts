import { accountsIn } from '../../accounts';
import { serviceTypeIn } from '../../games/games';
import { type Call, refuse } from '../../routes';
import { newOrder, type Offer, type Order } from '../order';
import { ordersIn } from '../orders';
import { outsideOrder } from '../outside';
import { packageOffer, templateWith } from '../placing';
import { customOffer } from '../quotes/offers';
import { holdOutsidePrice } from '../steps/money';
import { takeStep } from '../steps/step';

/** Enters an order that was placed and paid elsewhere, and publishes it in the hall. */
export function enterOutsideOrder(call: Call): Order {
  const { world, me, text } = call;
  const orderNo = text('externalOrderNo').trim();
  if (!orderNo) refuse('请填写第三方订单号');
  if (isUsed(call, orderNo)) refuse('这个订单号已经录入过');
  const buyer = text('buyerUserId')
    ? (accountsIn(world).find(text('buyerUserId')) ?? refuse('未找到该账号'))
    : undefined;
  const order = newOrder(world, {
    source: 'EXTERNAL_CHANNEL',
    offer: enteredOffer(call),
    buyer,
    staff: me,
    outside: { orderNo, buyerRef: text('externalBuyerRef').trim() },
    buyerNote: text('buyerNote').trim(),
    scheduleText: text('scheduleText').trim(),
  });
  holdOutsidePrice(world, order);
  order.paidAt = world.now();
  ordersIn(world).set(order.id, order);
  takeStep(world, order, { to: 'HALL_OPEN', title: '客服已录单', text: '已发布到接单大厅', by: me });
  return order;
}

/** The number can be used again after the entry was withdrawn. */
export function isUsed({ world }: Pick<Call, 'world'>, orderNo: string): boolean {
  const known = outsideOrder(world, orderNo);
  return known !== undefined && !(known.status === 'CANCELLED' && !known.outsideRefundCents);
}

function enteredOffer(call: Call): Offer {
  const { world, text, flag } = call;
  const [gameId, serviceType] = [text('gameId'), serviceTypeIn(call)];
  if (flag('custom')) {
    const names = { title: 'customTitle', description: 'customDescription', amount: 'customAmount' };
    return customOffer(call, gameId, serviceType, names);
  }
  const template = templateWith(world, { id: text('packageTemplateId'), gameId, serviceType });
  return packageOffer(world, template, text('zoneId'));
}
