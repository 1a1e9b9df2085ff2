/*
 * Lets the timed events of contracts happen: the start of a renewal, the end of a contract and a
 * missed payment deadline. There is no timer: `catchUp` compares the planned times with the
 * world's clock whenever it is called.
 */
import { paymentsIn } from '../../wallet/payments/pay_orders';
import type { World } from '../../world';
import type { Contract } from '../contracts/contract';
import { endContract, takeContractStep } from '../contracts/steps';
import { followMemberships } from '../rights/limits';
import { careersIn } from './records';

interface Due {
  at: number;
  happen: () => void;
}

/** The next timed event of a contract. */
function nextOf(world: World, contract: Contract): Due | undefined {
  const { status, startTime = 0, endTime = 0, payDeadline } = contract;
  const step = (to: 'ACTIVE' | 'EXPIRED', title: string, at: number): Due => ({
    at,
    // Passes on the planned time, which may lie well before the moment when `catchUp` runs.
    happen: () =>
      takeContractStep(world, contract, { action: 'APPROVE', to, title, text: contract.contractNo, at }),
  });
  if (status === 'APPROVED') return step('ACTIVE', '续约合同已生效', startTime);
  if (status === 'ACTIVE') return step('EXPIRED', '服务合同已到期', endTime);
  if (status !== 'DEPOSIT_PENDING' || !payDeadline) return undefined;
  return { at: payDeadline, happen: () => giveUp(world, contract, payDeadline) };
}

/** Ends a contract whose deposit was not paid in time. */
function giveUp(world: World, contract: Contract, at: number) {
  for (const payment of careersIn(world).payments) {
    if (payment.contract === contract) paymentsIn(world).close(payment.order);
  }
  endContract(world, contract, '保证金逾期未缴，本次签约已关闭', {
    action: 'CANCEL',
    title: contract.kind === 'INITIAL' ? '入驻申请已关闭' : '续约已关闭',
    at,
  });
}

/** Runs all due events in chronological order. */
export function catchUp(world: World) {
  // Books payments first, so that one made in time counts.
  paymentsIn(world).takeDue();
  for (;;) {
    // Searches again after each event, because one can lead to the next: after a long jump of the
    // clock, an approved renewal becomes active in one round and expires in another. The loop ends
    // because each event changes the status that made it due.
    const due = careersIn(world)
      .contracts.map((contract) => nextOf(world, contract))
      .filter((next) => next !== undefined && next.at <= world.now())
      .sort((a, b) => a!.at - b!.at)[0];
    if (!due) break;
    due.happen();
  }
  followMemberships(world);
}
