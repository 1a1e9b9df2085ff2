/*
 * Plays the part of the platform and HR for tests. Each function finds the account by phone, picks
 * the record concerned and hands it to the functions for applications, contracts, deposits or
 * refunds. Where a required record doesn't exist, `missing` throws before anything has changed.
 * Moving an application and ending contracts first run the events that are already due, so that
 * they act on current statuses.
 */
import { accountWith } from '../../control';
import type { World } from '../../world';
import { type Contract, isInForce, isOver } from '../contracts/contract';
import { changeDeposit } from '../contracts/deposits';
import { decideRefund } from '../contracts/refunds';
import { approveContract, rejectContract } from '../contracts/signing';
import { endContract, tellOfContract } from '../contracts/steps';
import type { Direction } from '../onboarding/application';
import { rejectApplication } from '../onboarding/applying';
import { providerOf } from '../providers';
import { catchUp } from './due';
import { takePlatformStep } from './platform';
import { careersIn, contractsOf, openApplicationOf } from './records';

/**
 * Never returns, so it can follow `??` and the variable keeps a type without undefined.
 */
const missing = (phone: string, what: string): never => {
  throw new Error(`${phone} has no ${what}`);
};

export const careerControls = {
  /** Runs the next step of the platform or HR. With `all`, continues until the applicant has to act. */
  moveApplication(world: World, { phone, all = false }: { phone: string; all?: boolean }) {
    catchUp(world);
    const account = accountWith(world, phone);
    // The step stands first in the condition, so it runs once even without `all`. With `all` it
    // repeats until the platform has nothing left to do.
    while (takePlatformStep(world, account) && all);
    return { status: openApplicationOf(world, account)?.status ?? null };
  },

  rejectApplication(world: World, { phone, reason }: { phone: string; reason: string }) {
    const account = accountWith(world, phone);
    // Calls the imported function and not this method, because a method's name isn't a variable
    // inside its own body.
    rejectApplication(world, openApplicationOf(world, account) ?? missing(phone, 'open application'), reason);
  },

  reviewContract(
    world: World,
    {
      phone,
      reject,
      refused,
    }: { phone: string; reject?: string; refused?: (Direction & { reason: string })[] },
  ) {
    const account = accountWith(world, phone);
    const contract =
      contractsOf(world, account).find(({ status }) => status === 'PENDING_REVIEW') ??
      missing(phone, 'contract in review');
    // `refused` matters only for an approval: it names the directions to turn down while the rest
    // go ahead.
    if (reject) rejectContract(world, contract, reject);
    else approveContract(world, contract, refused);
  },

  /** Ends all active contracts: as expired, or terminated with a reason, which also ends renewals in advance. */
  endContracts(world: World, { phone, reason }: { phone: string; reason?: string }) {
    catchUp(world);
    // Contracts in force end in both cases. A reason also includes renewals that haven't started,
    // which would otherwise take over later.
    const isEnding = (contract: Contract) =>
      isInForce(world, contract) || (reason && contract.kind === 'RENEWAL' && !isOver(world, contract));
    for (const contract of contractsOf(world, accountWith(world, phone)).filter(isEnding)) {
      // A termination takes effect at once. Without a reason only the end time moves to the
      // present, and `catchUp` below then lets the contract expire in the ordinary way.
      if (reason) endContract(world, contract, reason, { action: 'REJECT' });
      else contract.endTime = world.now();
    }
    catchUp(world);
  },

  /** Deducts an amount from the deposit of a direction, by default the first. */
  deductDeposit(
    world: World,
    {
      phone,
      yuan,
      reason = '平台扣除',
      direction,
    }: { phone: string; yuan: number; reason?: string; direction?: Direction },
  ) {
    const account = accountWith(world, phone);
    const contract = contractsOf(world, account).at(-1) ?? missing(phone, 'contract');
    // The amount isn't limited to what is held: taking 350 yuan from 300 books 35,000 cents and
    // leaves the direction 50 yuan in debt.
    changeDeposit(world, account, direction ?? contract.directions[0]!, {
      type: 'ADMIN_DEDUCT',
      cents: yuan * 100,
      reason,
      other: 'platform',
    });
    tellOfContract(world, contract, { title: '保证金被扣除', text: reason });
  },

  reviewRefund(world: World, { phone, reject }: { phone: string; reject?: string }) {
    const account = accountWith(world, phone);
    const refund = careersIn(world).refunds.findLast(
      ({ contract, status }) => contract.account === account && status === 'PENDING',
    );
    decideRefund(world, refund ?? missing(phone, 'open refund'), reject);
  },

  /** Bans a provider, which ends all contracts and an open application. */
  banProvider(world: World, { phone, reason }: { phone: string; reason: string }) {
    const account = accountWith(world, phone);
    const provider = providerOf(world, account) ?? missing(phone, 'business');
    Object.assign(provider, {
      status: 'DISABLED',
      disableReason: 'QUALITY_VIOLATION',
      violatedAt: world.now(),
    });
    const application = openApplicationOf(world, account);
    if (application) rejectApplication(world, application, reason);
    // Passing the reason makes this a termination, so renewals end as well.
    careerControls.endContracts(world, { phone, reason });
  },
};
