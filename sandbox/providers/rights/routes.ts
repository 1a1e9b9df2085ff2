import type { ServiceType } from '../../games/games';
import type { Routes } from '../../routes';
import { entitlementOf, keepDirections } from './limits';

export const rightRoutes: Routes = {
  'GET /app/member/provider-entitlement': ({ world, me }) => entitlementOf(world, me),

  'PUT /app/member/provider-entitlement/grace/:id/retain': ({ world, me, param, int, sent }) => {
    const scopes: { gameId: unknown; serviceType: unknown }[] = Array.isArray(sent.scopes) ? sent.scopes : [];
    const wished = scopes.map(({ gameId, serviceType }) => ({
      gameId: String(gameId),
      serviceType: String(serviceType) as ServiceType,
    }));
    keepDirections(world, me, { id: param('id'), version: int('version'), wished });
  },
};
