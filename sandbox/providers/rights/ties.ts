import type { Account } from '../../accounts';
import type { World } from '../../world';
import { contractsOf } from '../career/records';
import { type Contract, covers, isInForce, isInSigning } from '../contracts/contract';
import { heldCents } from '../contracts/deposits';
import type { Direction } from '../onboarding/application';

export const contractsFor = (world: World, account: Account, direction: Direction): Contract[] =>
  contractsOf(world, account).filter((contract) => covers(contract, direction));

/** Whether the direction has ended completely, so that it can be applied for again. */
export function isRevoked(world: World, account: Account, direction: Direction): boolean {
  const goesOn = contractsFor(world, account, direction).some(
    (contract) =>
      isInForce(world, contract) ||
      contract.status === 'APPROVED' ||
      (contract.kind === 'RENEWAL' && isInSigning(contract)),
  );
  return !goesOn && heldCents(world, account, direction) === 0;
}
