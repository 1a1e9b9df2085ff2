/*
 * Decides when a contract may be followed by a renewal, opens that renewal and lets the provider
 * withdraw it. A renewal is a contract of its own whose `previous` points to the old one, and
 * renewalOf finds it through that link. It takes over the directions that are neither covered by
 * another running contract nor revoked. From then on it passes through the same signing steps as a
 * first contract.
 */
import type { Account } from '../../accounts';
import { refuse } from '../../routes';
import type { World } from '../../world';
import { careersIn, contractsOf, keepContract } from '../career/records';
import { checkVersion } from '../onboarding/steps';
import { providerOf } from '../providers';
import { isRevoked } from '../rights/ties';
import { type Contract, day, isInSigning, takesCopies } from './contract';
import { isRefundPending, refundOf, remainingDirections } from './refunds';
import { newContract } from './signing';
import { endContract, takeContractStep } from './steps';

/** The renewal of a contract. One that ended during the signing does not count. */
export const renewalOf = (world: World, contract: Contract): Contract | undefined =>
  contractsOf(world, contract.account).find(
    ({ previous, status, agreedAt }) => previous === contract && (status !== 'TERMINATED' || agreedAt),
  );

/** Only one renewal can be signed at a time, as the app has one page for it. */
export const renewalInSigning = (world: World, account: Account): Contract | undefined =>
  contractsOf(world, account).find((contract) => contract.kind === 'RENEWAL' && isInSigning(contract));

/** The renewal for the app's page. One that was just approved is shown for another day. */
export const renewalOnShow = (world: World, account: Account): Contract | undefined =>
  renewalInSigning(world, account) ??
  contractsOf(world, account).findLast(
    ({ kind, status, agreedAt = 0 }) =>
      kind === 'RENEWAL' && ['APPROVED', 'ACTIVE'].includes(status) && agreedAt > world.now() - day,
  );

/** What a renewal would cover. */
const renewableDirections = (world: World, contract: Contract) =>
  remainingDirections(world, contract).filter((one) => !isRevoked(world, contract.account, one));

/**
 * The window opens 30 days before the end, so a contract ending on day 100 can be renewed from day
 * 70, and it stays open after the end. A rejected refund does not stand in the way, but an
 * approved one does.
 */
export const canRequestRenewal = (world: World, contract: Contract): boolean =>
  ['ACTIVE', 'EXPIRED'].includes(contract.status) &&
  world.now() >= (contract.endTime ?? 0) - 30 * day &&
  providerOf(world, contract.account)?.status === 'ACTIVE' &&
  !renewalOf(world, contract) &&
  !renewalInSigning(world, contract.account) &&
  !isRefundPending(world, contract) &&
  refundOf(world, contract)?.status !== 'APPROVED' &&
  renewableDirections(world, contract).length > 0;

export function requestRenewal(world: World, previous: Contract): Contract {
  if (!canRequestRenewal(world, previous)) refuse('这份合同当前不能申请续约');
  const { account, application } = previous;
  // The directions are worked out before the renewal is kept, so it is not yet among the other
  // contracts that remainingDirections looks at. Its period stays unset until HR saves the terms.
  const renewal = newContract(world, {
    kind: 'RENEWAL',
    account,
    application,
    previous,
    directions: renewableDirections(world, previous),
    status: 'REQUESTED',
  });
  keepContract(careersIn(world), renewal);
  // Without a `to` the status stays REQUESTED, but the version rises from 1 to 2.
  takeContractStep(world, renewal, {
    action: 'CONTRACT_PENDING',
    title: '续约已发起',
    text: '等待双方上传本次合同副本',
    by: account,
  });
  return renewal;
}

export function withdrawRenewal(world: World, renewal: Contract, version: number) {
  checkVersion(renewal, version);
  // The kind is checked too, so a first contract cannot be ended this way. A renewal withdrawn
  // before it was agreed is ignored by renewalOf, which leaves room for a new request.
  if (renewal.kind !== 'RENEWAL' || !takesCopies(renewal)) refuse('当前阶段不能撤回续约');
  endContract(world, renewal, '大神撤回了续约申请', { action: 'CANCEL', by: renewal.account });
}
