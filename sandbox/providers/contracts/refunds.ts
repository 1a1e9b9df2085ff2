import { isHeld } from '../../orders/order';
import { allOrders } from '../../orders/orders';
import { refuse } from '../../routes';
import { earningsOf } from '../../wallet/income/earnings';
import type { World } from '../../world';
import { careersIn, contractsOf } from '../career/records';
import { isSameDirection } from '../onboarding/application';
import { providerOf } from '../providers';
import { type Contract, covers, day, isOver } from './contract';
import { changeDeposit, contractGap, contractHeld, heldCents } from './deposits';
import { tellOfContract } from './steps';

export interface Refund {
  readonly refundNo: string;
  readonly contract: Contract;
  readonly requestedCents: number;
  readonly at: number;
  status: 'PENDING' | 'APPROVED' | 'REJECTED';
  /** The amount paid out. Deductions may have reduced it since the request. */
  approvedCents: number;
  rejectReason: string;
}

/** The latest refund request. */
export const refundOf = (world: World, contract: Contract): Refund | undefined =>
  careersIn(world).refunds.findLast((refund) => refund.contract === contract);

/** Contracts of the same direction share its deposit, and so its refund. */
export const isRefundPending = (world: World, { account, directions }: Contract): boolean =>
  careersIn(world).refunds.some(
    ({ status, contract }) =>
      status === 'PENDING' &&
      contract.account === account &&
      directions.some((direction) => covers(contract, direction)),
  );

/** After a violation, deposits are held back for later complaints. */
const pauseAfterViolation = 30 * day;

/** The directions of a contract that no other contract has taken over with their deposits. */
export const remainingDirections = (world: World, contract: Contract): Contract['directions'] => {
  const others = contractsOf(world, contract.account).filter(
    (other) => other !== contract && !isOver(world, other),
  );
  return contract.directions.filter((direction) => !others.some((other) => covers(other, direction)));
};

export function refundableCents(world: World, contract: Contract): number {
  if (refundBlock(world, contract)) return 0;
  return contractHeld(world, { ...contract, directions: remainingDirections(world, contract) });
}

/** The reason why no refund can be requested now, or "". */
export const refundBlock = (world: World, contract: Contract): string =>
  isRefundPending(world, contract) ? '退款申请正在审核' : refundObstacle(world, contract);

/** The reason why the deposit must not be paid out now, or "". Checked at the request and at the decision. */
function refundObstacle(world: World, contract: Contract): string {
  const { account } = contract;
  const directions = remainingDirections(world, contract);
  const provider = providerOf(world, account);
  if (!isOver(world, contract)) return '合同到期后可以申请退还';
  if (contractGap(world, contract)) return '请先补齐欠款';
  if (!directions.length) return '保证金已转入新的合同';
  if (contractHeld(world, { account, directions }) <= 0) return '没有可退还的保证金';
  if (provider?.violatedAt !== undefined && world.now() < provider.violatedAt + pauseAfterViolation)
    return '停用满 30 天后可以申请退还';
  const isOpen = allOrders(world).some(
    (order) =>
      order.provider === account &&
      (isHeld(order) || order.status === 'DISPUTE') &&
      directions.some((direction) => isSameDirection(direction, order.offer)),
  );
  return isOpen ? '还有进行中的订单或纠纷' : '';
}

export function requestRefund(world: World, contract: Contract): Refund {
  const block = refundBlock(world, contract);
  if (block) refuse(block);
  const refund: Refund = {
    refundNo: `TK${world.newId()}`,
    contract,
    requestedCents: refundableCents(world, contract),
    at: world.now(),
    status: 'PENDING',
    approvedCents: 0,
    rejectReason: '',
  };
  careersIn(world).refunds.push(refund);
  return refund;
}

/** Approves a refund, which is tax-free, or rejects it with a reason, such as a ban since the request. */
export function decideRefund(
  world: World,
  refund: Refund,
  rejectReason = refundObstacle(world, refund.contract),
) {
  if (refund.status !== 'PENDING') refuse('退款申请已处理');
  const { contract, refundNo } = refund;
  const { account } = contract;
  refund.status = rejectReason ? 'REJECTED' : 'APPROVED';
  refund.rejectReason = rejectReason;
  for (const direction of rejectReason ? [] : remainingDirections(world, contract)) {
    const cents = Math.max(heldCents(world, account, direction), 0);
    const line = { type: 'provider_deposit_refund', bizId: refundNo, exemptCents: cents } as const;
    changeDeposit(world, account, direction, {
      type: 'REFUND',
      cents,
      other: earningsOf(world, account),
      line,
    });
    refund.approvedCents += cents;
  }
  tellOfContract(world, contract, {
    title: rejectReason ? '保证金退还未通过' : '保证金已退还',
    text: rejectReason || `${refund.approvedCents / 100} 元已退回收益账户`,
  });
}
