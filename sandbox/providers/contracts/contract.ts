import type { Account } from '../../accounts';
import type { World } from '../../world';
import { type Application, type Direction, isSameDirection } from '../onboarding/application';

export type ContractStatus =
  | 'DRAFT'
  | 'REQUESTED'
  | 'PENDING_REVIEW'
  | 'DEPOSIT_PENDING'
  | 'APPROVED'
  | 'ACTIVE'
  | 'REJECTED'
  | 'EXPIRED'
  | 'TERMINATED';

/** A paper contract, of which both sides upload signed copies. */
export interface Contract {
  readonly id: string;
  readonly contractNo: string;
  readonly kind: 'INITIAL' | 'RENEWAL';
  readonly account: Account;
  /** The original application, also for renewals. */
  readonly application: Application;
  readonly previous?: Contract;
  readonly createdAt: number;
  directions: readonly (Direction & { readonly zoneIds: readonly string[] })[];
  status: ContractStatus;
  /** Increased with every change. Outdated changes are refused. */
  version: number;
  /** In milliseconds. Set by HR; undefined in a new renewal. */
  startTime?: number;
  endTime?: number;
  /** Storage ids, at most nine a side. */
  staffCopies: readonly string[];
  applicantCopies: readonly string[];
  submittedAt?: number;
  reviewedAt?: number;
  /** The deadline for the deposit. */
  payDeadline?: number;
  /** When it was approved with a complete deposit. Undefined if it ended during the signing. */
  agreedAt?: number;
  rejectReason: string;
  terminateReason: string;
}

export const day = 86_400_000;

/** Both sides may still change their copies. */
export const takesCopies = ({ status }: Contract) => ['DRAFT', 'REQUESTED', 'REJECTED'].includes(status);

/** A step is still missing before the contract can begin. */
export const isInSigning = (contract: Contract) =>
  takesCopies(contract) || ['PENDING_REVIEW', 'DEPOSIT_PENDING'].includes(contract.status);

/** The contract is active. */
export const isInForce = (world: World, { status, endTime = 0 }: Contract) =>
  status === 'ACTIVE' && endTime > world.now();

export const isOver = (world: World, { status, endTime }: Contract) =>
  ['EXPIRED', 'TERMINATED'].includes(status) ||
  (status === 'ACTIVE' && endTime !== undefined && endTime <= world.now());

export const covers = ({ directions }: Contract, direction: Direction) =>
  directions.some((one) => isSameDirection(one, direction));
