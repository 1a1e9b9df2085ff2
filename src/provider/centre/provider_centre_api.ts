import { bareId, callApi } from '@/core/network';
import type { GraceRecord } from '@/member/centre/provider_entitlement';
import { providerChanges } from '../provider_changes';
import { providerCentreStore } from './provider_centre_store';
import type { ProviderAcceptStatus, ServiceAuthorization } from './provider_record';

/** Saves something of the signed-in provider. */
export async function writeProviderData(path: string, description: string, body: object): Promise<void> {
  providerCentreStore.outdate();
  await callApi('PUT', path, description, { body });
  providerChanges.tell();
}

export const updateAcceptStatus = (status: ProviderAcceptStatus, version: number) =>
  writeProviderData('/app/provider/accept-status', '更新接单状态', {
    acceptStatus: status.toUpperCase(),
    version,
  });

export const updateHomeListVisible = (visible: boolean, version: number) =>
  writeProviderData('/app/provider/home-list-visible', '更新列表展示', { visible, version });

export const setPackageListing = (authorizationId: string, packageTemplateId: string, listed: boolean) =>
  writeProviderData('/app/provider/packages/listing', listed ? '上架套餐' : '下架套餐', {
    authorizationId: bareId(authorizationId),
    packageTemplateId: bareId(packageTemplateId),
    listed,
  });

export const saveOrderRegions = (authorizationId: string, zoneIds: readonly string[]) =>
  writeProviderData('/app/provider/service-zones', '保存接单区服', {
    authorizationId: bareId(authorizationId),
    zoneIds: zoneIds.map(bareId),
  });

export const setDisplayGames = (gameIds: readonly string[], version: number) =>
  writeProviderData('/app/provider/page/games', '保存展示游戏', { gameIds: gameIds.map(bareId), version });

/** Tells the platform which directions are to stay once the grace has ended. */
export const saveRetainedDirections = (
  { id, version }: GraceRecord,
  directions: readonly ServiceAuthorization[],
): Promise<void> =>
  callApi('PUT', `/app/member/provider-entitlement/grace/${id}/retain`, '保存保留方向', {
    body: {
      version,
      scopes: directions.map(({ gameId, serviceType }) => ({ gameId: bareId(gameId), serviceType })),
    },
  });

interface ProviderPageChange {
  primaryGameId: string;
  announcement: string;
  /** One of the app's covers, or "" for the uploaded one. */
  coverAssetId: string;
  coverOssId?: string;
  mediaOssIds: readonly string[];
  profileVersion: number;
  /** 0 when there is no shop yet. */
  shopVersion: number;
}

export const saveProviderPage = ({
  primaryGameId,
  coverOssId,
  mediaOssIds,
  ...rest
}: ProviderPageChange): Promise<void> =>
  writeProviderData('/app/provider/page', '保存大神主页', {
    ...rest,
    primaryGameId: bareId(primaryGameId),
    coverOssId: coverOssId ? bareId(coverOssId) : null,
    mediaOssIds: mediaOssIds.map(bareId),
  });
