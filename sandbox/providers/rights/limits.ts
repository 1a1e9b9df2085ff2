import type { Account } from '../../accounts';
import { vipLevelOf } from '../../member/memberships';
import { currentLevelName } from '../../member/plan_orders';
import { vipLevels } from '../../member/vip_levels';
import { endTasks, sendNotice } from '../../notices/notices';
import { refuse } from '../../routes';
import type { World } from '../../world';
import { day } from '../contracts/contract';
import { type Direction, isSameDirection } from '../onboarding/application';
import { checkVersion } from '../onboarding/steps';
import { type Provider, providerOf, providersIn } from '../providers';
import type { Authorization } from './authorization';
import { isRevoked } from './ties';

/** The limits on a provider's directions. */
export interface Quota {
  /** The level whose limits apply. A lower membership takes effect after the grace period. */
  level: number;
  /** The directions to keep if not all fit the limits. */
  wished: readonly Direction[];
  grace?: Grace;
}

/** The period after a reduction in which the provider chooses what to keep. */
export interface Grace {
  readonly id: string;
  readonly endsAt: number;
  level: number;
  version: number;
}

const graceTime = 7 * day;

/** The directions within the limits: first the wished ones, then the others in order. */
export function directionsWithin(
  world: World,
  { account, authorizations, quota }: Provider,
  level = quota.level,
): Authorization[] {
  const { maxGames, maxServicesPerGame } = vipLevels[level]!;
  const held = authorizations.filter((one) => one.refusal === undefined && !isRevoked(world, account, one));
  const isWished = (one: Authorization) => quota.wished.some((wish) => isSameDirection(wish, one));
  const byGame = new Map<string, Authorization[]>();
  for (const one of [...held.filter(isWished), ...held.filter((other) => !isWished(other))]) {
    const sameGame = byGame.get(one.gameId) ?? [];
    if (!byGame.has(one.gameId) && byGame.size >= maxGames) continue;
    if (sameGame.length < maxServicesPerGame) byGame.set(one.gameId, [...sameGame, one]);
  }
  return [...byGame.values()].flat();
}

/** Updates all limits to the current memberships. */
export function followMemberships(world: World) {
  for (const provider of providersIn(world)) followMembership(world, provider);
}

function followMembership(world: World, provider: Provider) {
  const { quota, vipLevel: level } = provider;
  if (level === quota.level && !quota.grace) return;
  const hasRoom = () =>
    directionsWithin(world, provider, level).length === directionsWithin(world, provider).length;
  const isOver = quota.grace !== undefined && quota.grace.endsAt <= world.now();
  if (level >= quota.level || isOver || hasRoom()) {
    quota.level = level;
    quota.grace = undefined;
  } else if (!quota.grace) {
    const id = world.newId();
    quota.grace = { id, endsAt: world.now() + graceTime, level, version: 1 };
    sendNotice(world, provider.account, {
      bizNo: id,
      domain: 'HR',
      receiverRole: 'PROVIDER',
      title: '服务额度已调整',
      content: '请在 7 天内选择要保留的服务方向',
      targetType: 'PROVIDER_CENTER',
      actionRequired: true,
    });
  } else if (quota.grace.level !== level) {
    Object.assign(quota.grace, { level, version: quota.grace.version + 1 });
  }
}

/** Stores the directions to keep after the grace period. */
export function keepDirections(
  world: World,
  account: Account,
  { id, version, wished }: { id: string; version: number; wished: readonly Direction[] },
) {
  const provider = providerOf(world, account);
  const grace = provider?.quota.grace;
  if (!provider || grace?.id !== id) return refuse('额度调整已结束，无需再选择');
  checkVersion(grace, version);
  const held = provider.authorizations;
  if (!wished.every((wish) => held.some((one) => isSameDirection(one, wish)))) refuse('服务授权不存在');
  const { maxGames, maxServicesPerGame } = vipLevels[grace.level]!;
  const gameIds = [...new Set(wished.map(({ gameId }) => gameId))];
  const isTooMuch = (id: string) => wished.filter(({ gameId }) => gameId === id).length > maxServicesPerGame;
  if (gameIds.length > maxGames || gameIds.some(isTooMuch)) refuse('保留的方向超出额度');
  provider.quota.wished = wished;
  endTasks(world, grace.id, account);
  grace.version += 1;
}

/** The entitlements of a membership, and their use. */
export function entitlementOf(world: World, account: Account) {
  const provider = providerOf(world, account);
  const level = vipLevelOf(world, account);
  const { maxGames, maxServicesPerGame } = vipLevels[level]!;
  const used = provider ? directionsWithin(world, provider) : [];
  const grace = provider?.quota.grace;
  const target = grace && vipLevels[grace.level]!;
  return {
    provider: provider !== undefined,
    levelName: currentLevelName(world, account),
    vipActive: level > 0,
    maxGames,
    maxServicesPerGame,
    usedGames: new Set(used.map(({ gameId }) => gameId)).size,
    usedDirections: used.length,
    grace: grace && {
      id: grace.id,
      version: grace.version,
      endTime: grace.endsAt,
      targetMaxGames: target!.maxGames,
      targetMaxServicesPerGame: target!.maxServicesPerGame,
    },
    memberRequired: true,
  };
}
