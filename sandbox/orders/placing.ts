/*
 * Turns a buyer's choice of package into an unpaid order and later takes the payment. The two ways
 * to order, from a provider's profile or from the platform, both check the buyer, build an offer
 * with `packageOffer` and end in `place`. `pay` then holds the price and uses the order's source
 * to pick the next status.
 */
import { type Account, isStaff } from '../accounts';
import { gamesIn, serviceTypeIn } from '../games/games';
import { type PackageTemplate, packageTemplatesIn } from '../games/package_templates';
import { packagesOf, providerOf, providersIn } from '../providers/providers';
import { type Call, refuse } from '../routes';
import { checkFundPassword } from '../wallet/fund_password';
import type { World } from '../world';
import { youthModeIn } from '../youth_mode/youth_mode';
import { checkMayServe } from './hall/matching';
import { newOrder, type Offer, type Order, type OrderSource } from './order';
import { orderServiceIn, ordersIn } from './orders';
import { orderRulesIn } from './rules';
import { holdPrice } from './steps/money';
import { takeStep } from './steps/step';

/**
 * Runs when an order is placed and again when it or a quote is paid, as youth mode may be switched
 * on in between.
 */
export function checkMayOrder({ world, me }: Pick<Call, 'world' | 'me'>) {
  if (isStaff(me)) refuse('平台客服账号不能下单，请使用个人账号');
  if (youthModeIn(world).guardOf(me).enabled) refuse('青少年模式下暂不支持下单');
}

/** Offers a package in a region. */
export function packageOffer(world: World, template: PackageTemplate, zoneId: string): Offer {
  const { gameId, serviceType, packageName, description, serviceSpec, price } = template;
  checkZone(world, gameId, zoneId);
  if (template.zoneIds.length && !template.zoneIds.includes(zoneId)) refuse('该套餐不支持这个区服');
  // Rounds away floating-point error: 19.9 * 100 is 1989.9999999999998, which becomes 1990.
  const cents = Math.round(price * 100);
  return { gameId, serviceType, zoneId, name: packageName, description, spec: serviceSpec, cents, template };
}

/** In games with regions, an order needs one. */
export function checkZone(world: World, gameId: string, zoneId: string) {
  const game = gamesIn(world).find(({ id }) => id === gameId) ?? refuse('游戏不存在或已下线');
  const isKnown = game.zones.some(({ id }) => id === zoneId);
  // A game with regions needs one from its list, and a game without regions takes only an empty
  // `zoneId`.
  if (!isKnown && (zoneId || game.zones.length)) refuse('请选择区服');
}

export function templateWith(
  world: World,
  wish: { id: string; gameId: string; serviceType: string },
): PackageTemplate {
  const template = packageTemplatesIn(world).find(({ id }) => id === wish.id);
  // A missing template yields undefined, which can't equal the wished `gameId`, so it is refused
  // like one from another game or service.
  const fits = template?.gameId === wish.gameId && template.serviceType === wish.serviceType;
  return fits ? template : refuse('该套餐已下架，请重新选择');
}

export function orderFromProvider(call: Call): Order {
  const { world, me, text } = call;
  checkMayOrder(call);
  const authorizationId = text('authorizationId');
  const provider =
    providersIn(world).find(({ authorizations }) =>
      authorizations.some(({ id }) => id === authorizationId),
    ) ?? refuse('大神不存在或已下线');
  if (provider.account === me) refuse('不能向自己下单');
  // Both ids must match, so a package can't be ordered through another of the provider's
  // authorizations.
  const offered = packagesOf(world, provider).find(
    ({ id, authorization }) => id === text('packageTemplateId') && authorization.id === authorizationId,
  );
  if (!offered?.listed || provider.status === 'DISABLED') return refuse('该套餐已下架，请重新选择');
  const offer = packageOffer(world, offered, text('zoneId'));
  // Stricter than `packageOffer`, where an empty `zoneIds` list puts no limit on the region: here
  // a chosen region must be listed.
  if (offer.zoneId && !offered.zoneIds.includes(offer.zoneId)) refuse('该套餐不支持这个区服');
  return place(call, { source: 'PROFILE_PACKAGE', offer, provider: provider.account });
}

export function orderFromPlatform(call: Call): Order {
  const { world, text } = call;
  checkMayOrder(call);
  const [gameId, serviceType] = [text('gameId'), serviceTypeIn(call)];
  const template = templateWith(world, { id: text('packageTemplateId'), gameId, serviceType });
  const offer = packageOffer(world, template, text('zoneId'));
  return place(call, { source: orderRulesIn(world).homeSelfService ? 'HOME_SELF' : 'HOME_DISPATCH', offer });
}

/**
 * Stores the order unpaid. The price is held later, in `pay`.
 */
function place(
  { world, me, text }: Call,
  what: { source: OrderSource; offer: Offer; provider?: Account },
): Order {
  const order = newOrder(world, {
    ...what,
    buyer: me,
    buyerNote: text('buyerNote').trim(),
    scheduleText: text('scheduleText').trim(),
  });
  ordersIn(world).set(order.id, order);
  takeStep(world, order, { action: 'CREATE', to: 'PENDING_PAYMENT', title: '订单已创建', by: me });
  return order;
}

/** The status after the payment. */
const nextSteps = {
  PROFILE_PACKAGE: { to: 'WAITING_ACCEPT', text: '等待大神接单' },
  HOME_SELF: { to: 'HALL_OPEN', text: '已发布到接单大厅' },
  HOME_DISPATCH: { to: 'PENDING_DISPATCH', text: '客服将尽快安排大神' },
} as const;

/** Idempotent: a second payment returns the paid order. */
export function pay(call: Call, order: Order): Order {
  const { world, me } = call;
  // Must precede the status check, since a paid order has left PENDING_PAYMENT and would be
  // refused.
  if (order.paidAt) return order;
  if (order.status !== 'PENDING_PAYMENT') refuse('订单已关闭，不能再支付');
  checkMayOrder(call);
  if (order.provider) checkMayServe(providerOf(world, order.provider)!, order.offer);
  checkFundPassword(call);
  // Runs before `paidAt` is set: if holding the price throws, the order still counts as unpaid and
  // can be paid later.
  holdPrice(world, me, order);
  order.paidAt = world.now();
  if (order.source === 'HOME_DISPATCH') order.staff = orderServiceIn(world);
  // Relies on the order coming from `place`, which is called with just these three sources.
  const next = nextSteps[order.source as keyof typeof nextSteps];
  takeStep(world, order, { action: 'PAY', title: '订单已付款', by: me, ...next });
  return order;
}
