import { vipLevels } from '../../member/vip_levels';
import type { Provider } from '../../providers/providers';
import { refuse } from '../../routes';
import type { World } from '../../world';
import { day, type Offer } from '../order';
import { allOrders } from '../orders';
import { orderRulesIn } from '../rules';

/** Whether a provider has reached the order limit. */
export function isFull(world: World, { account, orderFull, vipLevel }: Provider): boolean {
  const open = allOrders(world).filter(
    ({ provider, status }) => provider === account && ['ACCEPTED', 'IN_SERVICE'].includes(status),
  );
  return orderFull || open.length >= vipLevels[vipLevel]!.maxOrders;
}

/** Whether buyers see the provider as full. False without a membership, whose limit would be 0. */
export const hasFullHands = (world: World, provider: Provider) =>
  provider.vipLevel > 0 && isFull(world, provider);

/** Below this number of orders the rejection rate is not applied. */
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

/** Refuses providers who may not take an order, with the codes for which the app offers a solution. */
export function checkMayTake(world: World, provider: Provider, { template, gameId, serviceType }: Offer) {
  if (provider.status === 'DISABLED') refuse('大神档案已停用，暂不能接单');
  if (!provider.vipLevel) refuse('接单需要先开通大神权益', 4292);
  if ((template?.minVipLevel ?? 0) > provider.vipLevel) refuse('你的权益等级还不能接这个套餐', 4293);
  const isOpen = provider.authorizations.some(
    (one) => one.status === 'ACTIVE' && one.gameId === gameId && one.serviceType === serviceType,
  );
  if (!isOpen) refuse('这个服务方向已暂停，暂不能接单');
  if (rejectsTooMuch(world, provider)) refuse('近 30 天拒单过多，暂时不能接单，回落后自动恢复');
  if (isFull(world, provider)) refuse('手上的订单已达同时接单上限，完成后再来接单', 4291);
}
