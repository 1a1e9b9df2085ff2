/*
 * Moves quotes through their life: a buyer asks for a consultation, staff accept it, offers go
 * out, and an offer is paid, cancelled or expires. Consultations and offers are the same kind of
 * record; what staff send during an open consultation becomes its child, restarts its time limit
 * and ends with it. The order comes into being only when an offer is paid. Changes raise
 * `version`, so a payment that names an older version is refused. Passing `expiresAt` doesn't
 * close a quote here until `expireQuotes` runs.
 */
import type { Account } from '../../accounts';
import { customContent, post } from '../../chat/posts';
import { contents } from '../../chat/seeds/contents';
import { gamesIn, serviceTypeIn } from '../../games/games';
import { endTasks, sendNotice } from '../../notices/notices';
import { providerOf } from '../../providers/providers';
import { type Call, refuse } from '../../routes';
import { offlineReplyFor, receptionsIn, textOf } from '../../staff/reception';
import { yuanText } from '../../wallet/books';
import { checkFundPassword } from '../../wallet/fund_password';
import type { World } from '../../world';
import { isFull } from '../hall/capacity';
import { checkMayServe } from '../hall/matching';
import { newOrder, type Offer, type Order } from '../order';
import { checkVersion, orderServiceIn, ordersIn } from '../orders';
import { checkMayOrder } from '../placing';
import { postBetween } from '../steps/conversation';
import { holdPrice } from '../steps/money';
import { takeStep } from '../steps/step';
import {
  allQuotes,
  childrenOf,
  endReasonFor,
  expiryFrom,
  isOpen,
  isTalk,
  newQuote,
  type Quote,
  quotesIn,
} from './quote';

/** The open consultation between a buyer and a staff member. */
export const openTalk = (world: World, buyer: Account, issuer: Account): Quote | undefined =>
  allQuotes(world).find(
    (quote) => isTalk(quote) && isOpen(quote) && quote.buyer === buyer && quote.issuer === issuer,
  );

/** The number of open consultations of a staff member. */
export const countTalks = (world: World, issuer: Account): number =>
  allQuotes(world).filter((quote) => isTalk(quote) && isOpen(quote) && quote.issuer === issuer).length;

/** The staff member who last served the buyer in this game, if any. */
export const lastStaffOf = (world: World, buyer: Account, gameId: string, serviceType: string) =>
  allQuotes(world).find(
    (quote) =>
      isTalk(quote) &&
      quote.acceptedAt !== undefined &&
      quote.buyer === buyer &&
      quote.offer.gameId === gameId &&
      quote.offer.serviceType === serviceType,
  )?.issuer;

/** A busy staff member keeps their consultations. Offline, they keep those with an offer. */
export const mayChangeStaff = (world: World, consultation: Quote) =>
  receptionsIn(world).order.workStatus === 'OFFLINE' && !childrenOf(world, consultation).length;

/** Opens a consultation, or continues the open one. */
export function requestTalk(call: Call): Quote {
  const { world, me, text } = call;
  checkMayOrder(call);
  const [gameId, serviceType] = [text('gameId'), serviceTypeIn(call)];
  const game = gamesIn(world).find(({ id }) => id === gameId) ?? refuse('游戏不存在或已下线');
  const staff = orderServiceIn(world);
  // There is one staff member for orders, so a wish for another can't be met. It is refused if
  // this one served the buyer last in the same game and service, and otherwise has no effect.
  const wantsOther =
    text('csPreference') === 'OTHER' && lastStaffOf(world, me, gameId, serviceType) === staff;
  if (wantsOther) refuse('其他客服都在忙，可以先找上次为你服务的客服', 4092);
  const offer: Offer = {
    gameId,
    serviceType,
    zoneId: '',
    name: `${game.gameName}咨询`,
    description: text('requirement').trim(),
    spec: '',
    cents: 0,
  };
  const open = openTalk(world, me, staff);
  // Keeps one open consultation per buyer and staff member. A new request replaces its subject,
  // even with another game, and restarts the time limit, but sends no new notice or reply.
  if (open) {
    open.offer = offer;
    touch(world, open);
    return open;
  }
  const consultation = newQuote(world, {
    source: 'HOME_CUSTOM',
    buyer: me,
    issuer: staff,
    issuerType: 'ORDER_SERVICE',
    offer,
    status: 'REQUESTED',
  });
  quotesIn(world).set(consultation.id, consultation);
  tell(world, consultation, staff, { title: '有买家找客服', actionRequired: true });
  const reply = offlineReplyFor(world, staff, me);
  if (reply) say(world, staff, me, reply);
  return consultation;
}

/**
 * Also called by `sendOffer`, for staff who send an offer without accepting first.
 */
export function acceptTalk(world: World, me: Account, consultation: Quote) {
  if (!isTalk(consultation) || consultation.issuer !== me) refuse('只有订单客服可以接待');
  if (!isOpen(consultation)) refuse('咨询已结束');
  // Accepting twice changes nothing, so the buyer gets the welcome and the notice once.
  if (consultation.acceptedAt) return;
  consultation.acceptedAt = world.now();
  // Ends the task that `requestTalk` gave the staff member. It is found by the quote number, which
  // `tell` sends as `bizNo`.
  endTasks(world, consultation.quoteNo);
  touch(world, consultation);
  // `requestTalk` named the offer after the game plus 咨询. That ending is cut off again, so 象棋咨询
  // puts 象棋 into the welcome text.
  const welcome = textOf(receptionsIn(world).order.welcome);
  say(
    world,
    me,
    consultation.buyer,
    welcome.replaceAll('{服务}', consultation.offer.name.replace(/咨询$/, '')),
  );
  tell(world, consultation, consultation.buyer, { title: '客服已接待', content: '可以直接在私聊里说需求' });
}

type Issue = Pick<Quote, 'issuer' | 'issuerType' | 'buyer' | 'offer'>;

/** Sends an offer to a buyer. During a consultation it becomes a part of that. */
export function sendOffer(world: World, { issuer, issuerType, buyer, offer }: Issue): Quote {
  if (buyer === issuer) refuse('不能给自己发单');
  // A provider's offer stands alone, even if the buyer has an open consultation with staff.
  const parent = issuerType === 'ORDER_SERVICE' ? openTalk(world, buyer, issuer) : undefined;
  // Sending an offer counts as accepting the consultation, so the welcome is posted before the
  // quote card. A new consultation goes from version 1 to 3 here, since both `acceptTalk` and the
  // next line touch it.
  if (parent && !parent.acceptedAt) acceptTalk(world, issuer, parent);
  if (parent) touch(world, parent);
  // A child shares HOME_CUSTOM with its consultation, and `isTalk` tells them apart by `parent`.
  // Set both together.
  const staffSource = parent ? 'HOME_CUSTOM' : 'CS_ENTRY';
  const quote = newQuote(world, {
    source: issuerType === 'PROVIDER' ? 'CUSTOM_ORDER' : staffSource,
    buyer,
    issuer,
    issuerType,
    parent,
    offer,
    status: 'SENT',
  });
  quotesIn(world).set(quote.id, quote);
  post(world, { from: issuer, userId: buyer.imUserId, content: quoteCard(world, quote) });
  tell(world, quote, buyer, { title: '收到一份报价', content: offer.name, actionRequired: true });
  return quote;
}

/**
 * Copies the values at the time of sending, so a later change to the quote doesn't alter a card
 * that was already built.
 */
function quoteCard(world: World, { id, quoteNo, source, issuerType, status, offer, expiresAt }: Quote) {
  const game = gamesIn(world).find((one) => one.id === offer.gameId);
  const data = {
    quoteId: id,
    quoteNo,
    orderSource: source,
    issuerType,
    quoteKind: offer.template ? 'PACKAGE' : 'CUSTOM',
    status,
    title: offer.name,
    content: offer.description,
    amount: yuanText(offer.cents),
    zoneName: game?.zones.find((zone) => zone.id === offer.zoneId)?.zoneName ?? '',
    expireAt: expiresAt,
  };
  return customContent({ type: 'px_order_quote', ver: 1, data });
}

/**
 * Creates the order on payment. A provider's offer is assigned to them, others go to the hall. Idempotent: a second
 * payment returns the paid order.
 */
export function payQuote(call: Call, quote: Quote): Order {
  const { world, me, text, int } = call;
  const paid = ordersIn(world).get(quote.orderId);
  // Must precede the status check, which would refuse a PAID quote instead of returning its order.
  if (paid) return paid;
  // Keeps consultations out as well: they stay REQUESTED until they end and are never SENT.
  if (quote.status !== 'SENT') refuse('报价已失效，请让对方重新发送');
  checkVersion(quote, int('version'));
  checkMayOrder(call);
  const { issuer, offer, issuerType } = quote;
  const provider = issuerType === 'PROVIDER' ? providerOf(world, issuer) : undefined;
  if (provider) checkMayServe(provider, offer);
  // A provider's order is accepted at once on payment, so there is no later step in which they
  // could turn it down. Their capacity has to be checked now.
  if (provider && isFull(world, provider)) refuse('大神手上的订单已满，请稍后再支付');
  checkFundPassword(call);
  const order = newOrder(world, {
    source: provider ? (offer.template ? 'PRIVATE_CHAT_PACKAGE' : 'CUSTOM_ORDER') : quote.source,
    offer,
    buyer: me,
    ...(provider ? { provider: issuer } : { staff: issuer }),
    buyerNote: text('buyerNote').trim(),
    scheduleText: text('scheduleText').trim(),
  });
  // Runs before anything is stored. If it throws, the quote is still SENT at the same version and
  // no order is left behind, so the buyer can pay again.
  holdPrice(world, me, order);
  ordersIn(world).set(order.id, order);
  order.paidAt = world.now();
  // `orderId` is what lets a second payment find this order at the top of the method.
  Object.assign(quote, {
    status: 'PAID',
    orderId: order.id,
    version: quote.version + 1,
  } satisfies Partial<Quote>);
  endTasks(world, quote.quoteNo);
  // The consultation stays open after a payment, with a fresh time limit, so more offers can
  // follow.
  if (quote.parent) touch(world, quote.parent);
  if (provider) order.takenAt = world.now();
  const step = { action: 'QUOTE_PAID', title: '订单已付款', by: me };
  takeStep(world, order, {
    ...step,
    ...(provider ? { to: 'ACCEPTED', text: '已自动接单' } : { to: 'HALL_OPEN', text: '已发布到接单大厅' }),
  });
  if (!provider) postBetween(world, order, me, issuer, step);
  return order;
}

/** Cancels an unpaid quote. A consultation ends with its open offers. */
export function cancelQuote(world: World, me: Account, quote: Quote) {
  // PAID doesn't count as open either, so this check comes first to give its own message.
  if (quote.status === 'PAID') refuse('已支付的报价不能取消');
  if (!isOpen(quote)) refuse(endReasonFor(me, quote));
  end(world, quote, { status: 'CANCELLED', endedBy: me });
  const other = me === quote.buyer ? quote.issuer : quote.buyer;
  // Needs `endedBy`, so it must follow `end`. If the buyer cancels an offer, the issuer reads
  // 对方已取消; if the issuer withdraws it, the buyer reads 对方已撤回.
  tell(world, quote, other, { title: isTalk(quote) ? '咨询已结束' : endReasonFor(other, quote) });
}

/** Ends expired quotes and consultations. */
export function expireQuotes(world: World) {
  // Newest first, so an offer from `sendOffer` comes before its consultation. If both have
  // expired, the offer gets its own reason and notices before the consultation ends.
  for (const quote of allQuotes(world)) {
    // A quote expires at the very moment of `expiresAt`, not just after it.
    if (!isOpen(quote) || quote.expiresAt > world.now()) continue;
    const endReason = isTalk(quote) ? '长时间没有新进展，已自动结束' : '超时未支付，已自动关闭';
    end(world, quote, { status: 'EXPIRED', endReason });
    const title = isTalk(quote) ? '咨询已超时结束' : '报价已超时';
    for (const account of [quote.buyer, quote.issuer]) tell(world, quote, account, { title });
  }
}

/**
 * Ends a quote together with its open children, which get the same status and reason. Children
 * that were paid or had ended before keep theirs.
 */
function end(world: World, quote: Quote, how: Pick<Quote, 'status'> & Partial<Quote>) {
  for (const one of [quote, ...childrenOf(world, quote).filter(isOpen)]) {
    Object.assign(one, how, { version: one.version + 1 });
    endTasks(world, one.quoteNo);
  }
}

/** Restarts the time limit of a consultation. */
function touch(world: World, consultation: Quote) {
  // Counts the full time from now and doesn't add to the old limit. With 24 hours, a consultation
  // opened at hour 0 and touched at hour 20 ends at hour 44.
  consultation.version += 1;
  consultation.expiresAt = expiryFrom(world, world.now());
}

const say = (world: World, from: Account, to: Account, text: string) =>
  post(world, { from, userId: to.imUserId, content: contents.text(text) });

/**
 * Reads the quote's current status, so change the quote before calling this.
 */
function tell(
  world: World,
  quote: Quote,
  account: Account,
  text: { title: string; content?: string; actionRequired?: boolean },
) {
  const staffRole = quote.issuerType === 'PROVIDER' ? 'PROVIDER' : 'ORDER_SERVICE';
  // `text` is spread last, so a `content` given by the caller replaces the offer's name.
  sendNotice(world, account, {
    domain: 'ORDER',
    receiverRole: account === quote.buyer ? 'BUYER' : staffRole,
    bizType: quote.status,
    bizNo: quote.quoteNo,
    content: quote.offer.name,
    targetType: 'QUOTE_DETAIL',
    targetId: quote.id,
    ...text,
  });
}
