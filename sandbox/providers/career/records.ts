import type { Account } from '../../accounts';
import type { PayOrder } from '../../wallet/payments/pay_orders';
import { type World, worldPart } from '../../world';
import type { Contract } from '../contracts/contract';
import type { DepositEntry } from '../contracts/deposits';
import type { Refund } from '../contracts/refunds';
import { type Application, isApproved, isFinished } from '../onboarding/application';

/** Everything between the wish to become a provider and the end of the last contract, oldest first. */
export interface Careers {
  readonly applications: Application[];
  readonly contracts: Contract[];
  /** The same by whose they are: every look at somebody's packages asks for them. */
  readonly contractsBy: Map<Account, Contract[]>;
  /** What went into and out of the deposits, by `depositKey`. */
  readonly deposits: Map<string, DepositEntry[]>;
  readonly payments: DepositPayment[];
  readonly refunds: Refund[];
}

/** Money on its way into the deposit of a contract. */
interface DepositPayment {
  readonly order: PayOrder;
  readonly contract: Contract;
  /** What was not needed when it arrived. */
  excessCents: number;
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

export function keepContract({ contracts, contractsBy }: Careers, contract: Contract): Contract {
  contracts.push(contract);
  contractsBy.set(contract.account, [...(contractsBy.get(contract.account) ?? []), contract]);
  return contract;
}

/** The application that made somebody a provider; his adviser has looked after him ever since. */
export const firstApprovedOf = (world: World, account: Account): Application | undefined =>
  applicationsOf(world, account).find(isApproved);
