import { callApi, requireJsonObject } from '@/core/network';
import { exactTextOf, isJsonObject, type JsonObject, readInt, readPositiveId } from '@/core/values/readers';

/** How much a provider may serve, which his membership decides. */
export interface ProviderEntitlement {
  /** The account is a provider at all. */
  provider: boolean;
  levelName: string;
  vipActive: boolean;
  maxGames: number;
  maxServicesPerGame: number;
  usedGames: number;
  usedDirections: number;
  /** For a while after the quota shrank everything goes on. */
  grace: GraceRecord | undefined;
  /** Without a membership nothing of his is on sale. */
  memberRequired: boolean;
}

export interface GraceRecord {
  id: string;
  /** The quota that comes after it. */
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
