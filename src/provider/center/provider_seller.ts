import type { OfferScope, OfferSeller } from '@/orders/quotes/offer_sheet/offer_seller';
import { sendProviderOffer } from '@/orders/quotes/quotes_api';
import type { ProviderPackage } from './provider_record';
import { loadOperationsProfile } from './provider_service';

interface ProviderScope extends OfferScope {
  authorizationId: string;
  packages: ProviderPackage[];
}

/** A provider offers what he sells himself, in the directions that he may serve. */
export const providerSeller: OfferSeller<ProviderScope> = {
  isStaff: false,
  async loadScopes() {
    const { authorizations, packages } = await loadOperationsProfile();
    return authorizations
      .filter(({ status }) => status === 'ACTIVE')
      .map(({ id, gameId, gameName, serviceType, zoneIds, zoneNames }) => ({
        authorizationId: id,
        gameId,
        gameName,
        serviceType,
        zones: zoneIds.map((zoneId, index) => ({ id: zoneId, name: zoneNames[index] ?? zoneId })),
        packages: packages.filter((one) => one.authorizationId === id && one.listed && !one.vipLocked),
      }));
  },
  /** Where he serves by region, a package of his own without one is sold nowhere. */
  loadPackages: async ({ packages, zones }) =>
    packages
      .filter(({ zoneIds }) => !zones.length || zoneIds.length)
      .map((one) => ({ ...one, groupId: one.groupId ?? '' })),
  send: ({ authorizationId }, offer) => sendProviderOffer(authorizationId, offer),
};
