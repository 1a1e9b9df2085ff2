import { firstTime } from '../../repeats';
import { type Call, type Routes, refuse } from '../../routes';
import { receptionsIn } from '../../staff/reception';
import { accountWithAnyId } from '../../user/public_user';
import { orderView } from '../order_view';
import { orderRulesIn } from '../rules';
import { acceptTalk, cancelQuote, lastStaffOf, openTalk, payQuote, requestTalk } from './changes';
import { offerOfProvider, offerOfStaff } from './offers';
import { allQuotes, isOpen, isTalk, type Quote, quoteFor, quotesIn } from './quote';
import { quoteView } from './view';

const answer = ({ world, me }: Call, quote: Quote) => quoteView(world, quote, me);

/** Idempotent: a repeated request returns the current state of the first result. */
const idempotent = (make: (call: Call) => Quote) => (call: Call) => {
  const made = firstTime(call, () => make(call));
  return answer(call, made);
};

const unavailableReasons: Record<string, string> = {
  BUSY: '客服正在忙，暂不接新咨询',
  OFFLINE: '客服现在不在线',
};

export const quoteRoutes: Routes = {
  'GET /app/order-quotes/mine': (call) => listOf(call, ({ buyer }) => buyer === call.me),

  'GET /app/order-quotes/issued': (call) => listOf(call, ({ issuer }) => issuer === call.me),

  'GET /app/order-quotes/awaiting-accept': (call) =>
    listOf(call, (quote) => quote.issuer === call.me && isTalk(quote) && isOpen(quote) && !quote.acceptedAt),

  'GET /app/order-quotes/consult': (call) => {
    const { world, me, text } = call;
    const peer = accountWithAnyId(world, text('peer'));
    const consultation = openTalk(world, peer, me) ?? openTalk(world, me, peer);
    return consultation ? answer(call, consultation) : null;
  },

  'GET /app/order-quotes/return-cs': ({ world, me, text }) => {
    const staff = lastStaffOf(world, me, text('gameId'), text('serviceType'));
    if (!staff) return null;
    const { workStatus } = receptionsIn(world).order;
    const unavailableReason = unavailableReasons[workStatus] ?? '';
    return {
      nickname: staff.nickname,
      avatar: staff.avatar,
      available: !unavailableReason,
      unavailableReason,
    };
  },

  'GET /app/order-quotes/policy': ({ world }) => {
    const { quoteMinYuan, quoteMaxYuan, quoteExpireHours } = orderRulesIn(world);
    return { minAmount: quoteMinYuan, maxAmount: quoteMaxYuan, expireHours: quoteExpireHours };
  },

  'GET /app/order-quotes/card-states': ({ world, me, text }) =>
    text('ids')
      .split(',')
      .map((id) => quotesIn(world).get(id))
      .filter((quote) => quote !== undefined && (quote.buyer === me || quote.issuer === me))
      .map((quote) => ({ quoteId: quote!.id, status: quote!.status })),

  'POST /app/order-quotes/requirements': idempotent(requestTalk),

  'POST /app/order-quotes/provider': idempotent(offerOfProvider),

  'POST /app/order-quotes/direct': idempotent(offerOfStaff),

  'GET /app/order-quotes/:id': (call) => answer(call, quoteFor(call.world, call.me, call.param('id'))),

  'POST /app/order-quotes/:id/accept': idempotent((call) => {
    const consultation = quoteFor(call.world, call.me, call.param('id'));
    acceptTalk(call.world, call.me, consultation);
    return consultation;
  }),

  'POST /app/order-quotes/:id/pay': (call) => {
    const { world, me, param } = call;
    const quote = quoteFor(world, me, param('id'));
    if (quote.buyer !== me) refuse('只有买家可以支付');
    return orderView(world, payQuote(call, quote), me);
  },

  'POST /app/order-quotes/:id/cancel': idempotent((call) => {
    const quote = quoteFor(call.world, call.me, call.param('id'));
    cancelQuote(call.world, call.me, quote);
    return quote;
  }),
};

/** Offers of a consultation are shown there, not in the lists. */
const listOf = (call: Call, matches: (quote: Quote) => boolean) =>
  allQuotes(call.world)
    .filter((quote) => !quote.parent && matches(quote))
    .map((quote) => answer(call, quote));
