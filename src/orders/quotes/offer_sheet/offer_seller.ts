import { catalogueGameZones, gameCatalogue } from '@/games/game_catalogue';
import { fetchPackageTemplates } from '../../orders_api';
import type { PackageTemplate } from '../../package_template';
import type { OrderQuote } from '../order_quote';
import { type Offer, sendDirectOffer } from '../quotes_api';
import { fetchStaffOrderOptions } from '../staff_order_options';

/** A game and service in which the user can make offers. */
export interface OfferScope {
  gameId: string;
  gameName: string;
  serviceType: string;
  zones: readonly { id: string; name: string }[];
}

export type OfferedPackage = Pick<
  PackageTemplate,
  'id' | 'packageName' | 'description' | 'serviceSpec' | 'price' | 'groupId' | 'groupName' | 'zoneIds'
>;

/** The differences between offers of customer service and of providers. */
export interface OfferSeller<Scope extends OfferScope = OfferScope> {
  isStaff: boolean;
  loadScopes(): Promise<Scope[]>;
  loadPackages(scope: Scope): Promise<OfferedPackage[]>;
  send(scope: Scope, offer: Offer): Promise<OrderQuote>;
}

/** Customer service offers the platform's packages in its games. */
export const staffSeller: OfferSeller = {
  isStaff: true,
  async loadScopes() {
    const [{ games, serviceTypes }] = await Promise.all([
      fetchStaffOrderOptions(),
      gameCatalogue.getCatalogueGames(),
    ]);
    return games.flatMap((game) =>
      serviceTypes.map((serviceType) => ({ ...game, serviceType, zones: catalogueGameZones(game.gameId) })),
    );
  },
  loadPackages: ({ gameId, serviceType }) => fetchPackageTemplates(gameId, serviceType),
  send: ({ gameId, serviceType }, offer) => sendDirectOffer({ gameId, serviceType }, offer),
};
