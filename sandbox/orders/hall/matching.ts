import type { Account } from '../../accounts';
import { type Provider, packageKey, providerOf, providersIn } from '../../providers/providers';
import type { World } from '../../world';
import type { Offer, Order } from '../order';

/** Whether a provider serves this direction and region, and sells the package. */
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

/** Whether a provider sees the order in the hall. */
export function isMatch(world: World, { buyer, offer }: Order, account: Account): boolean {
  const provider = providerOf(world, account);
  return provider !== undefined && account !== buyer && serves(provider, offer);
}

export const providersFor = (world: World, { buyer, offer }: Order): Provider[] =>
  providersIn(world).filter((provider) => provider.account !== buyer && serves(provider, offer));
