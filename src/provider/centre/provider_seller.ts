/*
 * Offers on behalf of a provider are built here from the operations profile. Authorizations become
 * scopes, and the chosen scope then selects its packages on sale and names the authorization under
 * which the offer is sent.
 */
import type { OfferScope, OfferSeller } from '@/orders/quotes/offer_sheet/offer_seller';
import { sendProviderOffer } from '@/orders/quotes/quotes_api';
import { loadOperationsProfile } from './provider_centre_store';
import { isOnSale, servedZonesOf } from './provider_rules';

interface ProviderScope extends OfferScope {
  /**
   * Ties packages to their scope. The gameId would not be enough, since authorizations can share a
   * game.
   */
  authorizationId: string;
}

/** Offers by providers: their own packages, in their authorized directions. */
export const providerSeller: OfferSeller<ProviderScope> = {
  isStaff: false,
  // Stricter than liveAuthorizations, which also lets PENDING and SUSPENDED through.
  async loadScopes() {
    const { authorizations } = await loadOperationsProfile();
    return authorizations
      .filter(({ status }) => status === 'ACTIVE')
      .map((authorization) => ({
        authorizationId: authorization.id,
        gameId: authorization.gameId,
        gameName: authorization.gameName,
        serviceType: authorization.serviceType,
        zones: servedZonesOf(authorization),
      }));
  },
  /** In games with regions, packages without one are not sold. */
  loadPackages: async ({ authorizationId, zones }) =>
    (await loadOperationsProfile()).packages
      .filter((one) => one.authorizationId === authorizationId && isOnSale(one))
      .filter(({ zoneIds }) => !zones.length || zoneIds.length)
      .map((one) => ({ ...one, groupId: one.groupId ?? '' })),
  send: ({ authorizationId }, offer) => sendProviderOffer(authorizationId, offer),
};
