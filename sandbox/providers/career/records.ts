import type { Account } from '../../accounts';
import type { PayOrder } from '../../wallet/payments/pay_orders';
import { type World, worldPart } from '../../world';
import type { Contract } from '../contracts/contract';
import type { DepositEntry } from '../contracts/deposits';
import type { Refund } from '../contracts/refunds';
import { type Application, isApproved, isFinished } from '../onboarding/application';

/** All applications, contracts and deposits, oldest first. */
export interface Careers {
  readonly applications: Application[];
  readonly contracts: Contract[];
  /** The contracts by account, as they are looked up often. */
  readonly contractsBy: Map<Account, Contract[]>;
  /** The movements of the deposits, by `depositKey`. */
  readonly deposits: Map<string, DepositEntry[]>;
  readonly payments: DepositPayment[];
  readonly refunds: Refund[];
}

/** A payment for the deposit of a contract. */
export interface DepositPayment {
  readonly order: PayOrder;
  readonly contract: Contract;
  /** The overpaid amount, credited to the income account. */
  excessCents: number;
  /** The amount returned by the payment app, since the contract had closed. */
  refundedCents: number;
}

export const careersIn = worldPart(
  (): Careers => ({
    applications: [],
    contracts: [],
    contractsBy: new Map(),
    deposits: new Map(),
    payments: [],
    refunds: [],
  }),
);

export const applicationsOf = (world: World, account: Account): Application[] =>
  careersIn(world).applications.filter(({ applicant }) => applicant === account);

export const openApplicationOf = (world: World, account: Account): Application | undefined =>
  applicationsOf(world, account).find((application) => !isFinished(application));

export const contractsOf = (world: World, account: Account): Contract[] =>
  careersIn(world).contractsBy.get(account) ?? [];

/** The first contract of an application, without its renewals. */
export const initialContractOf = (world: World, application: Application): Contract | undefined =>
  contractsOf(world, application.applicant).find(
    (contract) => contract.application === application && contract.kind === 'INITIAL',
  );

export function keepContract({ contracts, contractsBy }: Careers, contract: Contract): Contract {
  contracts.push(contract);
  contractsBy.set(contract.account, [...(contractsBy.get(contract.account) ?? []), contract]);
  return contract;
}

/** The first approved application. Its adviser looks after the provider. */
export const firstApprovedOf = (world: World, account: Account): Application | undefined =>
  applicationsOf(world, account).find(isApproved);
