/*
 * Takes a dispute from the request to its end. Opening one stores the order's status and moves the
 * order to DISPUTE; withdrawal and rejection restore that status, while a final verdict moves the
 * money and ends the order. The parties' own calls answer bad input with a refusal, whereas
 * `decideDispute`, which acts for the platform, throws errors.
 */
import type { Account } from '../../accounts';
import { resourceUrl } from '../../resources';
import { refuse } from '../../routes';
import type { World } from '../../world';
import { type Dispute, isHeld, type Order, ownTime } from '../order';
import { checkVersion, orderServiceIn } from '../orders';
import { refundByVerdict, settle } from './money';
import { takeStep } from './step';

export function openDispute(world: World, me: Account, order: Order, reason: string, ossIds: string[]) {
  const { status, afterSaleEndsAt } = order;
  const isAfterSale = status === 'REVIEW' || status === 'COMPLETED';
  const now = world.now();
  if (!isAfterSale && !isHeld(order)) refuse('当前订单不能申请介入');
  // After the service only the buyer can apply, and only within the after-sale period.
  if (isAfterSale && order.buyer !== me) refuse('订单已结算，不能再申请介入');
  // A final verdict clears the end of this period, so a missing one also means that the chance is
  // used up. A withdrawn dispute leaves it in place.
  if (isAfterSale && (!afterSaleEndsAt || ownTime(order, now) >= afterSaleEndsAt)) {
    refuse('已超过售后期限，或已经申请过售后');
  }
  if (!reason) refuse('请说明原因');
  const evidenceUrls = ossIds.map((id) => resourceUrl(world, id));
  const id = world.newId();
  // Replaces an earlier dispute of the order. `before` is the status to go back to.
  order.dispute = {
    id,
    disputeNo: `JF${id.slice(-10)}`,
    applicant: me,
    createdAt: now,
    before: status,
    reason,
    evidenceUrls,
    status: 'OPEN',
    version: 0,
    refundCents: 0,
    penaltyCents: 0,
    decisionReason: '',
    closeReason: '',
  };
  // Keeps staff who already look after the order. They belong to the group that an order in
  // dispute has.
  order.staff ??= orderServiceIn(world);
  const title = isAfterSale ? '老板申请售后' : `${order.buyer === me ? '老板' : '大神'}申请平台介入`;
  takeStep(world, order, { action: 'DISPUTE', to: 'DISPUTE', title, text: reason, by: me });
}

export function withdrawDispute(
  world: World,
  me: Account,
  order: Order,
  sent: { version: number; reason: string },
) {
  const dispute = order.dispute!;
  if (dispute.applicant !== me) refuse('只有发起方可以撤回');
  // Once the platform is processing the dispute, it can no longer be withdrawn.
  if (dispute.status !== 'OPEN') refuse('平台已受理，不能再撤回');
  checkVersion(dispute, sent.version);
  close(world, order, { status: 'CANCELLED', reason: sent.reason, title: '纠纷已撤回', by: me });
}

interface End {
  status: 'CANCELLED' | 'REJECTED';
  reason: string;
  title: string;
  by?: Account;
}

/** Ends a dispute and restores the status before it. */
function close(world: World, order: Order, { status, reason, title, by }: End) {
  // Raises the version of the dispute, which is counted apart from that of the order.
  const dispute = order.dispute!;
  Object.assign(dispute, { status, closeReason: reason, version: dispute.version + 1 });
  const text = reason || '订单恢复到纠纷前状态';
  takeStep(world, order, { action: 'CANCEL_DISPUTE', to: dispute.before, title, text, by });
}

export interface Verdict {
  status: Exclude<Dispute['status'], 'OPEN' | 'CANCELLED'>;
  /** The refund in yuan. */
  refund?: number;
  reason?: string;
}

/** Lets the platform process or decide a dispute. */
export function decideDispute(world: World, order: Order, { status, refund = 0, reason = '' }: Verdict) {
  const { dispute } = order;
  if (!dispute || order.status !== 'DISPUTE') throw new Error(`${order.orderNo} is in no dispute`);
  // Processing decides nothing yet, so the after-sale period survives it.
  if (status !== 'PROCESSING') order.afterSaleEndsAt = undefined;
  // Leaves early, as `close` sets the status and raises the version itself.
  if (status === 'REJECTED') return close(world, order, { status, reason, title: '纠纷已驳回' });
  dispute.status = status;
  dispute.version += 1;
  if (status === 'PROCESSING') return takeStep(world, order, { action: 'DISPUTE', title: '平台已受理纠纷' });
  // What is left of the price after earlier refunds, read before this refund is booked.
  const held = order.offer.cents - order.refundedCents;
  // Rounding is needed because 0.29 * 100 gives slightly less than 29.
  const cents = Math.round(refund * 100);
  if (cents < 0 || cents > held) throw new Error(`Between 0 and ${held / 100} can go back`);
  const at = world.now();
  dispute.refundCents = cents;
  dispute.decisionReason = reason;
  dispute.penaltyCents = refundByVerdict(world, order, cents, at);
  // Pays the providers if that has not happened yet and something remains. Of 110 yuan, a refund
  // of 10 ends as COMPLETED, while all 110 leave nothing to settle and end as REFUNDED.
  if (!order.settled && cents < held) settle(world, order, at);
  order.endedAt = at;
  takeStep(world, order, {
    action: 'DISPUTE',
    to: cents === held ? 'REFUNDED' : 'COMPLETED',
    title: '纠纷已裁定',
    text: reason,
  });
}
