import { callApi, requireJsonObject } from '@/core/network';
import { exactTextOf, isJsonObject, type JsonObject, readInt, readPositiveId } from '@/core/values/readers';

/** The number of games and services that a provider may offer, which depends on their membership. */
export interface ProviderEntitlement {
  /** The user is a provider. */
  provider: boolean;
  levelName: string;
  vipActive: boolean;
  maxGames: number;
  maxServicesPerGame: number;
  usedGames: number;
  usedDirections: number;
  /** A grace period after the quota was reduced, during which all services stay on sale. */
  grace: GraceRecord | undefined;
  /** Without a membership, none of the provider's services are on sale. */
  memberRequired: boolean;
}

export interface GraceRecord {
  id: string;
  /** The quota after the grace period. */
  targetMaxGames: number;
  targetMaxServicesPerGame: number;
  version: number;
}

export const readProviderEntitlement = (json: JsonObject): ProviderEntitlement => ({
  provider: json.provider === true,
  levelName: exactTextOf(json.levelName ?? '未开通权益'),
  vipActive: json.vipActive === true,
  maxGames: readInt(json.maxGames, 0),
  maxServicesPerGame: readInt(json.maxServicesPerGame, 0),
  usedGames: readInt(json.usedGames, 0),
  usedDirections: readInt(json.usedDirections, 0),
  grace: isJsonObject(json.grace) ? readGraceRecord(json.grace) : undefined,
  memberRequired: json.memberRequired === true,
});

const readGraceRecord = (json: JsonObject): GraceRecord => ({
  id: readPositiveId(json.id, '宽限记录ID'),
  targetMaxGames: readInt(json.targetMaxGames, 0),
  targetMaxServicesPerGame: readInt(json.targetMaxServicesPerGame, 0),
  version: readInt(json.version, 0),
});

export const fetchProviderEntitlement = (): Promise<ProviderEntitlement> =>
  callApi('GET', '/app/member/provider-entitlement', '获取大神权益', {
    read: (data) => readProviderEntitlement(requireJsonObject(data, '获取大神权益失败：data 格式异常')),
  });
