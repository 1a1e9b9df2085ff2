import { catalogueGameZones, type GameZone } from '@/games/game_catalogue';
import type {
  ProviderOperationsProfile,
  ProviderPackage,
  ProviderProfile,
  ProviderShop,
  ServiceAuthorization,
} from './provider_record';

interface CentreAccess {
  disabled: boolean;
  contractExpired: boolean;
  /** The centre is read-only. */
  locked: boolean;
  editable: boolean;
}

export function centreAccess(data: ProviderOperationsProfile | undefined): CentreAccess {
  const disabled = data?.profile?.status.toUpperCase() === 'DISABLED';
  const contracts = [...(data?.contracts ?? []), data?.contract];
  const contractExpired = data !== undefined && !contracts.some((contract) => contract?.effective);
  const locked = disabled || contractExpired;
  return { disabled, contractExpired, locked, editable: !locked && data?.profile !== undefined };
}

/** The running contract whose deposit is too low, for example after a penalty. Its packages are off sale. */
export const contractLackingDeposit = ({ contracts }: ProviderOperationsProfile) =>
  contracts.find(
    ({ effective, depositStatus = 'NOT_REQUIRED' }) =>
      effective && !['NOT_REQUIRED', 'SUFFICIENT'].includes(depositStatus),
  );

const LIVE = ['PENDING', 'ACTIVE', 'SUSPENDED'];

/** The authorizations that were neither refused nor revoked. */
export const liveAuthorizations = (authorizations: readonly ServiceAuthorization[]): ServiceAuthorization[] =>
  authorizations.filter(({ status }) => LIVE.includes(status));

/** One authorization for each game that the provider serves. */
export function authorizedGames(authorizations: readonly ServiceAuthorization[]): ServiceAuthorization[] {
  const live = liveAuthorizations(authorizations);
  return live.filter(({ gameId }, index) => live.findIndex((other) => other.gameId === gameId) === index);
}

export const MAX_DISPLAY_GAMES = 3;

/** The games on the provider's card, chosen or by default. */
export function defaultDisplayGames(
  profile: Pick<ProviderProfile, 'displayGameIds' | 'primaryGameId'>,
  authorizations: readonly ServiceAuthorization[],
): string[] {
  const served = authorizedGames(authorizations).map(({ gameId }) => gameId);
  const chosen = profile.displayGameIds.filter((id) => served.includes(id)).slice(0, MAX_DISPLAY_GAMES);
  if (chosen.length) return chosen;
  return served.includes(profile.primaryGameId ?? '') ? [profile.primaryGameId!] : served.slice(0, 1);
}

/** The names of the games on the provider's card. */
export function displayGamesSummary(
  profile: Pick<ProviderProfile, 'displayGameIds' | 'primaryGameId'>,
  authorizations: readonly ServiceAuthorization[],
): string {
  const shown = defaultDisplayGames(profile, authorizations);
  const nameOf = (id: string) => authorizations.find(({ gameId }) => gameId === id)!.gameName;
  return shown.map((id) => nameOf(id) || '游戏').join('、');
}

/** A part of the home page to fill in. */
export interface SetupTask {
  key: 'publish' | 'cover' | 'media' | 'skill' | 'tags';
  title: string;
  done: boolean;
}

const setupTasksOf = ({ profile, shop }: ProviderOperationsProfile): SetupTask[] => [
  { key: 'publish', title: '发布大神主页', done: shop?.status.toUpperCase() === 'PUBLISHED' },
  { key: 'cover', title: '换一张专属封面', done: hasOwnCover(shop) },
  { key: 'media', title: '上传主页图片', done: Boolean(shop?.media.length) },
  { key: 'skill', title: '写游戏技能', done: Boolean(profile?.skillText) },
  { key: 'tags', title: '添加主页标签', done: Boolean(shop?.tags.length) },
];

export const hasOwnCover = (shop: ProviderShop | undefined) =>
  Boolean(shop?.coverOssId) || !['', 'default'].includes(shop?.coverAssetId ?? '');

export const nextSetupTask = (data: ProviderOperationsProfile): SetupTask | undefined =>
  setupTasksOf(data).find(({ done }) => !done);

/** In percent. */
export function homeCompleteness(data: ProviderOperationsProfile): number {
  const tasks = setupTasksOf(data);
  return Math.round((tasks.filter(({ done }) => done).length * 100) / tasks.length);
}

/** The regions of a direction. */
export const servedZonesOf = ({ zoneIds, zoneNames }: ServiceAuthorization): GameZone[] =>
  zoneIds.map((id, sort) => ({ id, name: zoneNames[sort] ?? id, sort }));

/** The regions to choose from. If the catalogue lacks the game, the provider's current ones. */
export function zoneOptionsOf(authorization: ServiceAuthorization): GameZone[] {
  const zones = catalogueGameZones(authorization.gameId);
  return zones.length ? zones : servedZonesOf(authorization);
}

export const isOnSale = ({ listed, vipLocked }: ProviderPackage): boolean => listed && !vipLocked;

/** The membership level is too low. The package returns automatically, unless the provider has taken it off sale. */
export const waitsForLevel = ({ vipLocked, closed }: ProviderPackage): boolean => vipLocked && !closed;

/** The level a provider needs to sell a package. */
export const vipLabelOf = ({ minVipLevelName, minVipLevel }: ProviderPackage): string =>
  minVipLevelName || `VIP ${minVipLevel}`;
