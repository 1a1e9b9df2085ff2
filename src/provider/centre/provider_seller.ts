import type { OfferScope, OfferSeller } from '@/orders/quotes/offer_sheet/offer_seller';
import { sendProviderOffer } from '@/orders/quotes/quotes_api';
import { loadOperationsProfile } from './provider_centre_store';
import type { ProviderPackage } from './provider_record';
import { isOnSale, servedZonesOf } from './provider_rules';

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
      .map((authorization) => ({
        authorizationId: authorization.id,
        gameId: authorization.gameId,
        gameName: authorization.gameName,
        serviceType: authorization.serviceType,
        zones: servedZonesOf(authorization),
        packages: packages.filter((one) => one.authorizationId === authorization.id && isOnSale(one)),
      }));
  },
  /** Where he serves by region, a package of his own without one is sold nowhere. */
  loadPackages: async ({ packages, zones }) =>
    packages
      .filter(({ zoneIds }) => !zones.length || zoneIds.length)
      .map((one) => ({ ...one, groupId: one.groupId ?? '' })),
  send: ({ authorizationId }, offer) => sendProviderOffer(authorizationId, offer),
};
