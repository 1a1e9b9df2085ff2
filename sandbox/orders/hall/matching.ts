import type { Account } from '../../accounts';
import { vipLevels } from '../../member/vip_levels';
import { type Provider, packageKey, providerOf, providersIn } from '../../providers/providers';
import { refuse } from '../../routes';
import type { World } from '../../world';
import { day, type Offer, type Order } from '../order';
import { allOrders } from '../orders';
import { orderRulesIn } from '../rules';

/** Whether somebody serves this game there, and has not taken the package off sale. */
function serves({ status, authorizations, closedPackages }: Provider, offer: Offer): boolean {
  const { gameId, serviceType, zoneId, template } = offer;
  const direction = authorizations.find(
    (one) => one.status === 'ACTIVE' && one.gameId === gameId && one.serviceType === serviceType,
  );
  return (
    status === 'ACTIVE' &&
    direction !== undefined &&
    (!zoneId || direction.zoneIds.includes(zoneId)) &&
    !(template && closedPackages.has(packageKey(direction.id, template.id)))
  );
}

/** Whether the hall shows an order to somebody. */
export function isMatch(world: World, { buyer, offer }: Order, account: Account): boolean {
  const provider = providerOf(world, account);
  return provider !== undefined && account !== buyer && serves(provider, offer);
}

export const providersFor = (world: World, { buyer, offer }: Order): Provider[] =>
  providersIn(world).filter((provider) => provider.account !== buyer && serves(provider, offer));

export function isFull(world: World, { account, orderFull, vipLevel }: Provider): boolean {
  const open = allOrders(world).filter(
    ({ provider, status }) => provider === account && ['ACCEPTED', 'IN_SERVICE'].includes(status),
  );
  return orderFull || open.length >= vipLevels[vipLevel]!.maxOrders;
}

/** What others see of it. Who has no membership may take none at all, which the entitlement tells him. */
export const hasFullHands = (world: World, provider: Provider) =>
  provider.vipLevel > 0 && isFull(world, provider);

/** Of few orders one refusal would already be much. */
const fewOrders = 10;

function rejectsTooMuch(world: World, { account }: Provider): boolean {
  const since = world.now() - 30 * day;
  const asked = allOrders(world).filter(
    ({ provider, takenAt, isRejected, createdAt }) =>
      provider === account && createdAt > since && (takenAt || isRejected),
  );
  const rejected = asked.filter(({ isRejected }) => isRejected).length;
  return (
    asked.length >= fewOrders && (100 * rejected) / asked.length > orderRulesIn(world).maxRejectedPercent
  );
}

/** Refuses who may not take an order now, with the codes by which the app offers him a way out. */
export function checkMayTake(world: World, provider: Provider, { template, gameId, serviceType }: Offer) {
  if (provider.status === 'DISABLED') refuse('大神档案已停用，暂不能接单');
  if (!provider.vipLevel) refuse('接单需要先开通大神权益', 4292);
  if ((template?.minVipLevel ?? 0) > provider.vipLevel) refuse('你的权益等级还不能接这个套餐', 4293);
  const isOpen = provider.authorizations.some(
    (one) => one.status === 'ACTIVE' && one.gameId === gameId && one.serviceType === serviceType,
  );
  if (!isOpen) refuse('这个服务方向已暂停，暂不能接单');
  if (rejectsTooMuch(world, provider)) refuse('主动取消率超过考核阈值，暂停接单');
  if (isFull(world, provider)) refuse('手上的订单已达同时接单上限，完成后再来接单', 4291);
}
