/*
 * Builds what HR reads about the providers in their care. A relation pairs a provider with the
 * first approved application of the same account, and it belongs to the HR member who is that
 * application's adviser. relationsOf selects and orders the pairs, relationRecord turns one pair
 * into a list row, and archiveOf wraps that same row with shop, order, contract and membership
 * data. Records are put together on request and not cached here.
 */
import type { Account } from '../../accounts';
import { gamesIn, zoneNamesOf } from '../../games/games';
import { membershipOf, vipLevelOf } from '../../member/memberships';
import { vipLevelName, vipLevels } from '../../member/vip_levels';
import { isHeld } from '../../orders/order';
import { allOrders } from '../../orders/orders';
import type { World } from '../../world';
import { contractsOf, firstApprovedOf } from '../career/records';
import { isInForce, isInSigning, takesCopies } from '../contracts/contract';
import { renewalInSigning } from '../contracts/renewals';
import { archiveRecord, contractSummary } from '../contracts/view';
import { type Application, type Direction, isApproved } from '../onboarding/application';
import { type Provider, providersIn } from '../providers';
import { shopRecord } from '../public_record';
import { liveDirections, suspensionOf } from '../rights/authorization';

/** A provider and their adviser. The id is that of the first application. */
export interface Relation {
  readonly provider: Provider;
  readonly application: Application;
}

/** Providers who wait for HR's copies first, then newest first. */
export function relationsOf(world: World, hr: Account): Relation[] {
  // A provider without a renewal in signing counts as not waiting, and so does one whose renewal
  // no longer takes copies.
  const waits = ({ provider }: Relation) => {
    const renewal = renewalInSigning(world, provider.account);
    return renewal !== undefined && takesCopies(renewal);
  };
  // Providers without an approved application, or with another adviser, drop out in the filter.
  // The sort subtracts booleans as numbers: if only b waits, 1 - 0 is positive and b moves ahead.
  // On a tie the 0 falls through to the submission times, later first.
  return providersIn(world)
    .map((provider) => ({ provider, application: firstApprovedOf(world, provider.account) }))
    .filter((relation): relation is Relation => relation.application?.adviser === hr)
    .sort(
      (a, b) => Number(waits(b)) - Number(waits(a)) || b.application.submittedAt - a.application.submittedAt,
    );
}

/**
 * An unknown game gives an undefined name instead of an error.
 */
const named = (world: World, { gameId, serviceType }: Direction) => ({
  gameId,
  gameName: gamesIn(world).find(({ id }) => id === gameId)?.gameName,
  serviceType,
});

export function relationRecord(world: World, { provider, application }: Relation) {
  const { account } = provider;
  const contracts = contractsOf(world, account);
  // The contract that ends soonest comes first. Sorting needs an end time on each contract in
  // force; it works on the filtered copy, so the order of the full list stays as it was.
  const inForce = contracts
    .filter((contract) => isInForce(world, contract))
    .sort((a, b) => a.endTime! - b.endTime!);
  // Without a contract in force, the last one that is past signing is shown. If all are still in
  // signing, status and end time stay undefined.
  const next = inForce[0] ?? contracts.findLast((contract) => !isInSigning(contract));
  const renewal = renewalInSigning(world, account);
  // The first step to an approved status marks the start. Renewal entries must be skipped:
  // writeLog fills in the current status when a step names none, so a renewal logged on an
  // approved application would look like an approval.
  const started = application.log.find(({ to, isRenewal }) => !isRenewal && isApproved({ status: to }));
  return {
    id: application.id,
    publicUserId: account.username,
    nickname: account.nickname,
    avatar: account.avatar,
    imUserId: account.imUserId,
    applicationId: application.id,
    applicationNo: application.applicationNo,
    applicationStatus: application.status,
    ...named(world, application.intents[0]!),
    contractStatus: next?.status,
    contractEndTime: next?.endTime,
    activeContractCount: inForce.length,
    contractExpiring: inForce.some((contract) => contractSummary(world, contract).expiring),
    renewalContractId: renewal?.id,
    renewalContractNo: renewal?.contractNo,
    renewalContractStatus: renewal?.status,
    startedTime: started?.at,
    authorizations: liveDirections(world, account).map((direction) => ({
      ...named(world, direction),
      status: direction.status,
      suspensionSource: suspensionOf(world, provider, direction),
      zoneNames: zoneNamesOf(gamesIn(world).find(({ id }) => id === direction.gameId)!, direction.zoneIds),
    })),
  };
}

/**
 * Shop fields appear only once the shop version is above 0, because spreading false adds nothing.
 * The list of levels leaves out index 0.
 */
export function archiveOf(world: World, relation: Relation) {
  const { provider } = relation;
  const { account, shop } = provider;
  const orders = allOrders(world).filter((order) => order.provider === account);
  // This is the stored level, while vipActive goes by vipLevelOf. A lapsed membership can
  // therefore show a level name next to vipActive false.
  const level = membershipOf(world, account);
  return {
    relation: relationRecord(world, relation),
    providerNo: provider.providerNo,
    displayName: account.nickname,
    introduction: provider.introduction,
    profileStatus: provider.status,
    ...(shop.version > 0 && {
      shopName: shop.shopName,
      shopAnnouncement: shop.announcement,
      shopTags: shop.tags,
      shopCoverUrl: shopRecord(world, provider).coverUrl,
      shopStatus: shop.status,
    }),
    openOrderCount: orders.filter(isHeld).length,
    openDisputeCount: orders.filter(({ status }) => status === 'DISPUTE').length,
    contracts: contractsOf(world, account)
      .toReversed()
      .map((contract) => archiveRecord(world, contract)),
    member: {
      vipLevel: level.level,
      levelName: vipLevelName(level.level),
      vipActive: vipLevelOf(world, account) > 0,
      vipExpireTime: level.expiresAt || undefined,
      levels: vipLevels.flatMap((_, vipLevel) =>
        vipLevel ? [{ vipLevel, levelName: vipLevelName(vipLevel) }] : [],
      ),
    },
  };
}
