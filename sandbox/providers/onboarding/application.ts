import type { Account } from '../../accounts';
import type { ServiceType } from '../../games/games';

export type ApplicationStatus =
  | 'WAITING_ASSIGNMENT'
  | 'ASSIGNED'
  | 'COMMUNICATING'
  | 'CONTRACT_PENDING'
  | 'REVIEW_PENDING'
  | 'DEPOSIT_PENDING'
  | 'APPROVED'
  | 'PARTIALLY_APPROVED'
  | 'REJECTED'
  | 'CANCELLED';

/** One service in one game. Applications, contracts and authorizations refer to it. */
export interface Direction {
  readonly gameId: string;
  readonly serviceType: ServiceType;
}

export const isSameDirection = (one: Direction, other: Direction) =>
  one.gameId === other.gameId && one.serviceType === other.serviceType;

export interface Intent extends Direction {
  readonly id: string;
  readonly zoneIds: string[];
  reviewStatus: 'PENDING' | 'APPROVED' | 'REJECTED';
  rejectReason: string;
}

/** An application to become a provider, or to add directions. */
export interface Application {
  readonly id: string;
  readonly applicationNo: string;
  readonly applicant: Account;
  readonly intents: Intent[];
  readonly submittedAt: number;
  status: ApplicationStatus;
  /** Increased with every step. Outdated changes are refused. */
  version: number;
  /** The assigned HR member. */
  adviser?: Account;
  talkSince?: number;
  rejectReason: string;
  readonly log: LogEntry[];
}

export interface LogEntry {
  readonly id: string;
  readonly action: ApplicationAction;
  readonly from: ApplicationStatus | '';
  readonly to: ApplicationStatus;
  readonly by: 'APPLICANT' | 'HR' | 'PLATFORM';
  readonly text: string;
  readonly at: number;
  /** Belongs to a renewal, not to the application itself. */
  readonly isRenewal: boolean;
}

export type ApplicationAction =
  | 'SUBMIT'
  | 'AUTO_ASSIGN'
  | 'START_COMMUNICATION'
  | 'CONTRACT_PENDING'
  | 'CONTRACT_SUBMIT'
  | 'SUBMIT_REVIEW'
  | 'CONTRACT_REJECTED'
  | 'CONTRACT_VERIFIED'
  | 'APPROVE'
  | 'REJECT'
  | 'CANCEL';

const finished: ApplicationStatus[] = ['APPROVED', 'PARTIALLY_APPROVED', 'REJECTED', 'CANCELLED'];

export const isFinished = ({ status }: Application) => finished.includes(status);

export const isApproved = ({ status }: Pick<Application, 'status'>) =>
  status === 'APPROVED' || status === 'PARTIALLY_APPROVED';
