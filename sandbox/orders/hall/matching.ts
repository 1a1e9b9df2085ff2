import type { Account } from '../../accounts';
import { type Provider, packageKey, providerOf, providersIn } from '../../providers/providers';
import { refuse } from '../../routes';
import type { World } from '../../world';
import type { Offer, Order } from '../order';

/** The contract direction that covers the service, if the provider may serve at all. */
const directionFor = ({ status, authorizations }: Provider, { gameId, serviceType, zoneId }: Offer) =>
  authorizations.find(
    (one) =>
      status === 'ACTIVE' &&
      one.status === 'ACTIVE' &&
      one.gameId === gameId &&
      one.serviceType === serviceType &&
      (!zoneId || one.zoneIds.includes(zoneId)),
  );

/** Refuses a payment to a provider who has lost the right to serve since the offer. */
export function checkMayServe(provider: Provider, offer: Offer) {
  if (!directionFor(provider, offer)) refuse('大神暂时不能提供这项服务');
}

/** Whether a provider may serve it, and sells the package. */
function serves(provider: Provider, offer: Offer): boolean {
  const direction = directionFor(provider, offer);
  if (!direction) return false;
  return !offer.template || !provider.closedPackages.has(packageKey(direction.id, offer.template.id));
}

/** Whether a provider sees the order in the hall. */
export function isMatch(world: World, { buyer, offer }: Order, account: Account): boolean {
  const provider = providerOf(world, account);
  return provider !== undefined && account !== buyer && serves(provider, offer);
}

export const providersFor = (world: World, order: Order): Provider[] =>
  providersIn(world).filter(({ account }) => isMatch(world, order, account));
