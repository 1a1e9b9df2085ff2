import type { Account } from '../../accounts';
import { tellOfProfile } from '../../chat/people/profiles';
import type { World } from '../../world';
import { isInForce } from '../contracts/contract';
import { gapCents } from '../contracts/deposits';
import { type Application, type Direction, isSameDirection } from '../onboarding/application';
import { newProvider, type Provider, providerOf, providersIn } from '../providers';
import { directionsWithin } from './limits';
import { contractsFor, isRevoked } from './ties';

/** The authorization for one service in one game. */
export interface Authorization extends Direction {
  readonly id: string;
  zoneIds: string[];
  /** The reason if the platform refused it. */
  refusal?: string;
  /** Derived from contract, deposit and limits, so that it is always current. */
  readonly status: 'ACTIVE' | 'SUSPENDED' | 'REVOKED' | 'REJECTED';
}

type SuspensionSource =
  | 'QUALITY_VIOLATION'
  | 'ADMIN'
  | 'CONTRACT_TERMINATED'
  | 'CONTRACT_EXPIRED'
  | 'DEPOSIT_DEFICIENT'
  | 'MEMBERSHIP';

export function newAuthorization(
  world: World,
  account: Account,
  known: Omit<Authorization, 'status'>,
): Authorization {
  return {
    ...known,
    get status() {
      if (this.refusal !== undefined) return 'REJECTED';
      if (isRevoked(world, account, this)) return 'REVOKED';
      return suspensionOf(world, providerOf(world, account)!, this) ? 'SUSPENDED' : 'ACTIVE';
    },
  };
}

/** The first reason that blocks a direction. */
export function suspensionOf(
  world: World,
  provider: Provider,
  direction: Direction,
): SuspensionSource | undefined {
  if (provider.violatedAt !== undefined) return 'QUALITY_VIOLATION';
  if (provider.status === 'DISABLED') return 'ADMIN';
  const contracts = contractsFor(world, provider.account, direction);
  const inForce = contracts.find((contract) => isInForce(world, contract));
  if (!inForce) {
    const latest = contracts.findLast(({ agreedAt }) => agreedAt !== undefined);
    return latest?.status === 'TERMINATED' ? 'CONTRACT_TERMINATED' : 'CONTRACT_EXPIRED';
  }
  if (gapCents(world, inForce, direction)) return 'DEPOSIT_DEFICIENT';
  const isWithin = directionsWithin(world, provider).some((one) => isSameDirection(one, direction));
  return isWithin ? undefined : 'MEMBERSHIP';
}

/** The granted directions, which cannot be applied for again. */
export const liveDirections = (world: World, account: Account): Authorization[] =>
  providerOf(world, account)?.authorizations.filter(({ status }) =>
    ['ACTIVE', 'SUSPENDED'].includes(status),
  ) ?? [];

/** Grants the approved directions, and creates the provider record if needed. */
export function openDirections(world: World, { applicant, intents }: Application) {
  let provider = providerOf(world, applicant);
  if (!provider) {
    provider = newProvider(world, applicant, 70_000 + providersIn(world).length);
    providersIn(world).push(provider);
  }
  const { primaryGameId } = provider;
  const servesMainGame = liveDirections(world, applicant).some(({ gameId }) => gameId === primaryGameId);
  const firstOpened = intents.find(({ reviewStatus }) => reviewStatus !== 'REJECTED');
  if (!servesMainGame && firstOpened) provider.primaryGameId = firstOpened.gameId;
  for (const { gameId, serviceType, zoneIds, reviewStatus, rejectReason } of intents) {
    const refusal = reviewStatus === 'REJECTED' ? rejectReason : undefined;
    const known = provider.authorizations.find((one) => isSameDirection(one, { gameId, serviceType }));
    if (known) Object.assign(known, { zoneIds, refusal });
    else {
      const id = world.newId();
      provider.authorizations.push(
        newAuthorization(world, applicant, { id, gameId, serviceType, zoneIds, refusal }),
      );
    }
  }
  tellOfProfile(world, applicant);
}
