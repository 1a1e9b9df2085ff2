/*
 * Maps the provider's requests about contracts, deposits and renewals to the functions that carry
 * them out, which also check the rules. Paying a deposit takes two stages: payDeposit opens an
 * order and keeps a payment record, and once the order is paid, receiveDeposit fills in that
 * record. The route for a single pay order then reads the outcome from it.
 */
import { repeatable } from '../../repeats';
import { type Call, refuse } from '../../routes';
import { checkFundPassword } from '../../wallet/fund_password';
import { payChannels, paymentsIn, payRecord } from '../../wallet/payments/pay_orders';
import { careersIn, contractsOf } from '../career/records';
import type { Contract } from './contract';
import { contractGap } from './deposits';
import { requestRefund } from './refunds';
import { renewalOnShow, requestRenewal, withdrawRenewal } from './renewals';
import { contractNumbered, contractWith, receiveDeposit, saveApplicantCopies } from './signing';
import { archiveRecord, canPay, depositRecord, signingRecord } from './view';

export const contractRoutes = repeatable({
  /** Newest first. */
  'GET /app/provider/contracts': ({ world, me }) =>
    contractsOf(world, me)
      .toReversed()
      .map((contract) => archiveRecord(world, contract)),

  'GET /app/provider/contracts/:contractNo/deposit': (call) => depositRecord(call.world, numbered(call)),

  'POST /app/provider/contracts/:contractNo/deposit/refund': (call) =>
    void requestRefund(call.world, numbered(call)),

  'GET /app/provider/deposit/pay-channels': () => payChannels,

  'POST /app/provider/contracts/:contractNo/deposit/pay-orders': (call) => {
    // The password comes first, so a refusal here leaves no order behind.
    checkFundPassword(call);
    return payDeposit(call, numbered(call));
  },

  'GET /app/provider/deposit/pay-orders/:orderNo': ({ world, me, param }) => {
    const { orderNo, payStatus, cents } = paymentsIn(world).findOwn(me, param('orderNo'));
    // An order without a deposit payment falls back to zeros.
    const { excessCents = 0, refundedCents = 0 } =
      careersIn(world).payments.find(({ order }) => order.orderNo === orderNo) ?? {};
    // The applied part is what neither went to the income account nor was returned: 50000 cents
    // paid with an excess of 20000 gives 30000. Before the payment nothing counts as applied.
    const appliedCents = payStatus === 'paid' ? cents - excessCents - refundedCents : 0;
    return { orderNo, payStatus, appliedCents, excessCents, refundedCents };
  },

  'POST /app/provider/contract/renewal-request': ({ world, me, text }) => {
    const previous = contractNumbered(world, me, text('contractNo'));
    return { contractId: requestRenewal(world, previous).id };
  },

  'GET /app/provider/contract/renewal-signing': ({ world, me }) => {
    // With no renewal to show, the answer is undefined rather than a refusal.
    const renewal = renewalOnShow(world, me);
    return renewal && signingRecord(world, renewal);
  },

  'PUT /app/provider/contract/renewal/:id/applicant-copy': (call) =>
    saveApplicantCopies(call.world, renewalOfCall(call), call.int('version'), call.texts('attachmentOssIds')),

  'PUT /app/provider/contract/renewal/:id/withdraw': (call) =>
    withdrawRenewal(call.world, renewalOfCall(call), call.int('version')),
});

const numbered = ({ world, me, param }: Call) => contractNumbered(world, me, param('contractNo'));

/**
 * Renewals are addressed by id, the contractId that the renewal request returned, and not by
 * contract number.
 */
const renewalOfCall = ({ world, me, param }: Call) => contractWith(world, me, param('id'));

/**
 * The user does not choose the amount: it is the whole gap at this moment. Without a gap no order
 * is opened, and the answer is just the summary.
 */
function payDeposit({ world, me, text }: Call, contract: Contract) {
  const cents = contractGap(world, contract);
  if (!cents && contract.status === 'TERMINATED') refuse('签约已关闭，无需缴纳保证金');
  if (!cents) return { paymentRequired: false, summary: depositRecord(world, contract) };
  if (!canPay(world, contract)) refuse('合同核验通过后才能缴纳保证金');
  const order = paymentsIn(world).open({
    account: me,
    cents,
    channel: text('payChannel'),
    subject: '合同保证金',
    // `payment` is declared only after the order exists, so this callback must not run before open
    // has returned, or reading it would throw.
    onPaid: () => receiveDeposit(world, payment),
  });
  const payment = { order, contract, excessCents: 0, refundedCents: 0 };
  careersIn(world).payments.push(payment);
  return { ...payRecord(order), paymentRequired: true, summary: depositRecord(world, contract) };
}
