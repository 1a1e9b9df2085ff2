/*
 * Turns contracts into the records that the app and HR receive. signingRecord is the base that
 * archiveRecord extends, and depositAmounts supplies the money figures for both the archive and
 * the deposit page. Statuses, gaps and amounts are worked out at each call from the contract, its
 * deposit entries, refunds and renewal. Sums are made in cents and turned into yuan only for the
 * output.
 */
import { gamesIn, zoneNamesOf } from '../../games/games';
import { resourceUrl } from '../../resources';
import type { World } from '../../world';
import { isSameDirection } from '../onboarding/application';
import { providerOf } from '../providers';
import { type Contract, day, isInForce, isInSigning, isOver } from './contract';
import { contractGap, contractHeld, depositEntries, gapCents, heldCents, requiredCents } from './deposits';
import { refundableCents, refundBlock, refundOf } from './refunds';
import { canRequestRenewal, renewalOf } from './renewals';

/**
 * For output only: 12345 cents become 123.45, and further sums on such fractions could pick up
 * rounding errors.
 */
const yuan = (cents: number) => cents / 100;

const urlsOf = (world: World, ossIds: readonly string[]) => ossIds.map((ossId) => resourceUrl(world, ossId));

/** "" before the contract was approved. */
const depositStatusOf = (world: World, contract: Contract): string => {
  // A rejection sets reviewedAt as well, so that field alone does not prove an approval.
  if (!contract.reviewedAt || contract.status === 'REJECTED') return '';
  return contractGap(world, contract) ? 'DEPOSIT_DEFICIENT' : 'SUFFICIENT';
};

/** False once the renewal is agreed, even if it starts later. */
const isRenewing = (renewal: Contract | undefined) => renewal !== undefined && isInSigning(renewal);

/** The summary of a contract in the provider's record. */
export function contractSummary(world: World, contract: Contract) {
  // A contract whose period is not set yet reports an end time of 0. This cannot make it look as
  // if it were expiring, because that also requires the contract to be in force.
  const { contractNo, status, startTime, endTime = 0 } = contract;
  const effective = isInForce(world, contract);
  const renewal = renewalOf(world, contract);
  // A renewal that is requested but not agreed leaves `expiring` true, so a contract with 10 days
  // left can be both expiring and renewalPending. Once the renewal is agreed, both turn false.
  return {
    contractNo,
    status,
    startTime,
    endTime,
    effective,
    expiring: effective && endTime < world.now() + 30 * day && !renewal?.agreedAt,
    expired: isOver(world, contract),
    renewalPending: isRenewing(renewal),
    depositStatus: depositStatusOf(world, contract),
  };
}

/** The directions with the current regions, which may have changed since the signing. */
function scopesOf(world: World, { account, directions }: Contract) {
  return directions.map((direction) => {
    const { gameId, serviceType } = direction;
    // Every direction must name a known game, or reading its name below throws.
    const game = gamesIn(world).find(({ id }) => id === gameId)!;
    // The provider's own authorization takes precedence for status and regions. Before it exists,
    // the scope is PENDING and shows the regions in the contract.
    const own = providerOf(world, account)?.authorizations.find((one) => isSameDirection(one, direction));
    return {
      gameId,
      gameName: game.gameName,
      gameIconUrl: game.iconUrl,
      themeColor: game.themeColor,
      serviceType,
      status: own?.status ?? 'PENDING',
      zoneNames: zoneNamesOf(game, (own ?? direction).zoneIds),
    };
  });
}

/** The record of a contract in signing. */
export const signingRecord = (world: World, contract: Contract) => ({
  id: contract.id,
  contractNo: contract.contractNo,
  status: contract.status,
  startTime: contract.startTime,
  endTime: contract.endTime,
  staffAttachmentUrls: urlsOf(world, contract.staffCopies),
  applicantAttachmentOssIds: contract.applicantCopies,
  applicantAttachmentUrls: urlsOf(world, contract.applicantCopies),
  rejectReason: contract.rejectReason,
  version: contract.version,
  scopes: scopesOf(world, contract),
});

/** The record in the archive, also for HR. */
export function archiveRecord(world: World, contract: Contract) {
  // Without a renewal its status and number are undefined and renewalPending is false.
  const renewal = renewalOf(world, contract);
  return {
    ...signingRecord(world, contract),
    previousContractNo: contract.previous?.contractNo,
    contractType: contract.kind,
    submittedTime: contract.submittedAt,
    reviewedTime: contract.reviewedAt,
    terminateReason: contract.terminateReason,
    createTime: contract.createdAt,
    depositStatus: depositStatusOf(world, contract),
    ...depositAmounts(world, contract),
    renewalPending: isRenewing(renewal),
    renewalStatus: renewal?.status,
    renewalContractNo: renewal?.contractNo,
    canRequestRenewal: canRequestRenewal(world, contract),
  };
}

function depositAmounts(world: World, contract: Contract) {
  const entries = entriesOf(world, contract);
  // Deductions are stored as negative cents, so subtracting them gives a positive total: entries
  // of -5000 and -2000 make 7000, shown as 70 yuan. Refunds are not counted as forfeited.
  const forfeited = entries
    .filter(({ type }) => ['PENALTY', 'ADMIN_DEDUCT'].includes(type))
    .reduce((sum, { cents }) => sum - cents, 0);
  // Can drop below zero after deductions, in which case the paid amount is shown as 0. It covers
  // all directions of the contract, while the refundable amount leaves out those that another
  // contract has taken over.
  const held = contractHeld(world, contract);
  return {
    depositRequiredAmount: yuan(requiredCents * contract.directions.length),
    depositPaidAmount: yuan(Math.max(held, 0)),
    depositForfeitedAmount: yuan(forfeited),
    depositRefundableAmount: yuan(refundableCents(world, contract)),
  };
}

/**
 * Merges the entries of all directions, newest first. flatMap builds a new array, so sorting does
 * not reorder the stored entries.
 */
const entriesOf = (world: World, { account, directions }: Contract) =>
  directions.flatMap((direction) => depositEntries(world, account, direction)).sort((a, b) => b.at - a.at);

/** False before the approval, and for contracts that never began. */
export const canPay = (world: World, contract: Contract) =>
  (contract.status === 'APPROVED' || contract.status === 'DEPOSIT_PENDING' || hasBegun(world, contract)) &&
  contractGap(world, contract) > 0;

/**
 * Ended contracts are included because a refund is refused while a gap remains, so the provider
 * must still be able to close it.
 */
const hasBegun = (world: World, contract: Contract) => isInForce(world, contract) || isOver(world, contract);

export function depositRecord(world: World, contract: Contract) {
  const amounts = depositAmounts(world, contract);
  const { account, status, payDeadline } = contract;
  // One string drives both canApplyRefund and the reason shown, so the two cannot contradict each
  // other.
  const block = refundBlock(world, contract);
  const refund = refundOf(world, contract);
  const gameNameOf = (gameId: string) => gamesIn(world).find(({ id }) => id === gameId)!.gameName;
  // The held amount of a single scope is not raised to 0 as the total is, so it can be negative
  // after a deduction.
  return {
    contractNo: contract.contractNo,
    status: depositStatusOf(world, contract),
    requiredAmount: amounts.depositRequiredAmount,
    paidAmount: amounts.depositPaidAmount,
    forfeitedAmount: amounts.depositForfeitedAmount,
    refundableAmount: amounts.depositRefundableAmount,
    canPay: canPay(world, contract),
    payDeadline:
      status === 'DEPOSIT_PENDING' && payDeadline ? new Date(payDeadline).toISOString() : undefined,
    canApplyRefund: !block,
    refundBlockReason: block,
    scopes: contract.directions.map((direction) => ({
      gameName: gameNameOf(direction.gameId),
      serviceType: direction.serviceType,
      requiredAmount: yuan(requiredCents),
      heldAmount: yuan(heldCents(world, account, direction)),
      gapAmount: yuan(gapCents(world, contract, direction)),
    })),
    ledger: entriesOf(world, contract).map(({ gameId, serviceType, type, cents, reason, ledgerNo, at }) => ({
      ledgerNo,
      gameName: gameNameOf(gameId),
      serviceType,
      entryType: type,
      changeAmount: yuan(cents),
      reason,
      createTime: new Date(at).toISOString(),
    })),
    refund: refund && {
      refundNo: refund.refundNo,
      status: refund.status,
      requestedAmount: yuan(refund.requestedCents),
      approvedAmount: yuan(refund.approvedCents),
      rejectReason: refund.rejectReason,
    },
  };
}
