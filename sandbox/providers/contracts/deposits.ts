import type { Account } from '../../accounts';
import { type Book, depositOf, type Line } from '../../wallet/books';
import { ledgerIn } from '../../wallet/ledger';
import type { World } from '../../world';
import { careersIn, contractsOf } from '../career/records';
import type { Direction } from '../onboarding/application';
import { type Contract, covers, isOver } from './contract';
import { tellOfContract } from './steps';

/** The required deposit for each direction. */
export const requiredCents = 30_000;

/** A movement of the deposit of one direction. */
export interface DepositEntry extends Direction {
  readonly ledgerNo: string;
  readonly type: 'PAY' | 'TOP_UP' | 'PENALTY' | 'ADMIN_DEDUCT' | 'REFUND';
  /** Negative for deductions. */
  readonly cents: number;
  readonly reason: string;
  readonly at: number;
}

/** A deposit belongs to a direction, not to a contract, so that a renewal takes it over. */
export const depositKey = (account: Account, { gameId, serviceType }: Direction) =>
  `${account.id}:${gameId}:${serviceType}`;

export const depositEntries = (world: World, account: Account, direction: Direction): DepositEntry[] =>
  careersIn(world).deposits.get(depositKey(account, direction)) ?? [];

/** Negative for a debt. */
export const heldCents = (world: World, account: Account, direction: Direction): number =>
  depositEntries(world, account, direction).reduce((sum, { cents }) => sum + cents, 0);

/** The missing amount. After the end of the contract, only debts. */
export const gapCents = (world: World, contract: Contract, direction: Direction): number =>
  Math.max((isOver(world, contract) ? 0 : requiredCents) - heldCents(world, contract.account, direction), 0);

export const contractGap = (world: World, contract: Contract): number =>
  contract.directions.reduce((sum, direction) => sum + gapCents(world, contract, direction), 0);

export const contractHeld = (
  world: World,
  { account, directions }: Pick<Contract, 'account' | 'directions'>,
): number => directions.reduce((sum, direction) => sum + heldCents(world, account, direction), 0);

interface Change {
  type: DepositEntry['type'];
  /** Always positive. The type decides the direction. */
  cents: number;
  reason?: string;
  /** The other account of the transfer. */
  other: Book;
  line?: Line;
  at?: number;
}

/** Every change of a deposit goes through here. */
export function changeDeposit(world: World, account: Account, direction: Direction, change: Change) {
  const { type, cents, reason = '', other, line, at = world.now() } = change;
  if (!cents) return;
  const key = depositKey(account, direction);
  const isPayment = type === 'PAY' || type === 'TOP_UP';
  const [from, to] = isPayment ? [other, depositOf(key)] : [depositOf(key), other];
  ledgerIn(world).move({ cents, from, to, at, in: line });
  const { gameId, serviceType } = direction;
  const { deposits } = careersIn(world);
  const entry = { ledgerNo: `BZ${world.newId()}`, gameId, serviceType, type, reason, at };
  deposits.set(key, [...(deposits.get(key) ?? []), { ...entry, cents: isPayment ? cents : -cents }]);
}

/** Takes a penalty from the deposit, without creating a debt. */
export function takePenalty(
  world: World,
  account: Account,
  direction: Direction,
  { cents, ...change }: { cents: number; reason: string; other: Book; at: number },
): number {
  const taken = Math.min(cents, Math.max(heldCents(world, account, direction), 0));
  changeDeposit(world, account, direction, { type: 'PENALTY', cents: taken, ...change });
  const contract = contractsOf(world, account).findLast((one) => covers(one, direction));
  if (taken && contract) {
    const text = `${change.reason}，请补缴后继续接单`;
    tellOfContract(world, contract, { title: '保证金已扣罚', text });
  }
  return taken;
}

/** Distributes a payment to the directions. Returns the amount that is not needed. */
export function spreadPayment(world: World, contract: Contract, cents: number): number {
  const { account } = contract;
  let left = cents;
  for (const direction of contract.directions) {
    const part = Math.min(left, gapCents(world, contract, direction));
    const type = depositEntries(world, account, direction).length ? 'TOP_UP' : 'PAY';
    changeDeposit(world, account, direction, { type, cents: part, other: 'outside' });
    left -= part;
  }
  return left;
}
