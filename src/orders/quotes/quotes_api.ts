import { type Money, readYuan } from '@/core/money';
import { askOrFind, bareId, callApi, requireJsonObject, sendOnce } from '@/core/network';
import { intOf, isJsonObject, textsIn } from '@/core/values/readers';
import { RecordChanges } from '@/core/values/record_changes';
import { requireServiceOrder, type ServiceOrder } from '../service_order';
import { isOpenQuote, type OrderQuote, readOrderQuote, readOrderQuotes } from './order_quote';

/** What the signed-in person does to talks and offers. What others do, a platform notice tells. */
export const quoteChanges = new RecordChanges<OrderQuote>();

const QUOTES = '/app/order-quotes';
const quotePath = (quoteId: string) => `${QUOTES}/${encodeURIComponent(quoteId)}`;

const requireQuote = (data: unknown): OrderQuote => readOrderQuote(requireJsonObject(data, '报价单格式异常'));

const fetchQuoteList = (name: string, description: string) =>
  callApi('GET', `${QUOTES}/${name}`, description, { read: readOrderQuotes });

/** What the user asked for or was offered. */
export const fetchMyQuotes = () => fetchQuoteList('mine', '获取我的报价单');
/** What he offered to others. */
export const fetchIssuedQuotes = () => fetchQuoteList('issued', '获取报价单');
/** Who waits for the signed-in member of customer service. */
export const fetchAwaitingConsultations = () => fetchQuoteList('awaiting-accept', '获取待接待咨询');

export const fetchQuote = (quoteId: string) =>
  callApi('GET', quotePath(quoteId), '获取报价单', { read: requireQuote });

/** The talk that customer service has with the buyer of this chat. */
export const fetchConsult = (peerImUserId: string) =>
  callApi('GET', `${QUOTES}/consult`, '获取咨询', {
    query: { peer: peerImUserId },
    read: (data) => (isJsonObject(data) ? readOrderQuote(data) : undefined),
  });

/** Changes a quote. When the answer is lost on its way, the quote itself says whether it has happened. */
async function changeQuote(
  quoteId: string,
  request: () => Promise<OrderQuote>,
  hasHappened: (quote: OrderQuote) => boolean,
): Promise<OrderQuote> {
  const changed = await askOrFind(request, async () => {
    const quote = await fetchQuote(quoteId);
    return hasHappened(quote) ? quote : undefined;
  });
  quoteChanges.tell(quoteId, changed);
  return changed;
}

export const postConsultAcceptance = (quoteId: string) =>
  changeQuote(
    quoteId,
    () => callApi('POST', `${quotePath(quoteId)}/accept`, '接待咨询', { read: requireQuote }),
    ({ csAcceptedTime }) => csAcceptedTime !== undefined,
  );

/** Ends a talk, refuses an offer or takes it back. */
export const cancelQuote = (quoteId: string) =>
  changeQuote(
    quoteId,
    () =>
      callApi('POST', `${quotePath(quoteId)}/cancel`, '取消报价单', {
        body: { reason: '' },
        read: requireQuote,
      }),
    ({ status }) => status === 'CANCELLED',
  );

interface QuotePayment {
  fundPassword: string;
  buyerNote: string;
  requestId: string;
}

/** Returns the order that the payment makes. */
export const payQuote = ({ id, version }: OrderQuote, payment: QuotePayment): Promise<ServiceOrder> =>
  callApi('POST', `${quotePath(id)}/pay`, '支付自定义订单', {
    body: { ...payment, buyerNote: payment.buyerNote.trim(), version, scheduleText: '' },
    read: requireServiceOrder,
  });

/** Whether the buyer wants who served him last, or somebody else. */
export type StaffPreference = 'RETURN' | 'OTHER';

interface ConsultWish {
  gameId: string;
  serviceType: string;
  csPreference: StaffPreference;
}

/** Finds somebody of customer service. Code 4092 says that nobody but the last one is free. */
export const submitConsultRequirement = ({ csPreference, ...subject }: ConsultWish) =>
  sendOnce({
    kind: 'consult',
    content: subject,
    send: (requestId) =>
      callApi('POST', `${QUOTES}/requirements`, '提交自定义需求', {
        body: { ...subject, requestId, csPreference, requirement: '' },
        read: requireQuote,
      }),
    isOver: (consult) => !isOpenQuote(consult),
  });

/** Who of customer service served a buyer last. */
export interface LastServedStaff {
  nickname: string;
  avatar: string;
  available: boolean;
  unavailableReason: string;
}

export const fetchLastServedStaff = (
  gameId: string,
  serviceType: string,
): Promise<LastServedStaff | undefined> =>
  callApi('GET', `${QUOTES}/return-cs`, '获取上次的客服', {
    query: { gameId, serviceType },
    read: (data) =>
      isJsonObject(data)
        ? { ...textsIn(data, 'nickname', 'avatar', 'unavailableReason'), available: data.available === true }
        : undefined,
  });

/** What an offer may cost, and how long it can be paid. */
export interface QuoteRules {
  minAmount: Money;
  maxAmount: Money;
  expireHours: number;
}

export const fetchQuoteRules = (): Promise<QuoteRules> =>
  callApi('GET', `${QUOTES}/policy`, '获取报价规则', {
    read: (data) => {
      const { minAmount, maxAmount, expireHours } = requireJsonObject(data, '报价规则格式异常');
      return {
        minAmount: readYuan(minAmount),
        maxAmount: readYuan(maxAmount),
        expireHours: intOf(expireHours),
      };
    },
  });

/** A package, or work made for one buyer; the amount as it was typed, in yuan. */
export type OfferContent =
  { packageTemplateId: string } | { title: string; description: string; amount: string };

export interface Offer {
  /** The chat user id of the buyer. */
  buyerImUserId: string;
  zoneId: string | undefined;
  content: OfferContent;
}

async function sendOffer(name: string, scope: object, { zoneId, content, buyerImUserId }: Offer) {
  const description = 'title' in content ? '发送自定义订单' : '发送套餐';
  const offer = {
    buyerPublicUserId: buyerImUserId,
    ...scope,
    zoneId: zoneId ? bareId(zoneId) : undefined,
    ...content,
  };
  const fetchOpen = async () =>
    (await fetchIssuedQuotes())
      .flatMap((quote) => [quote, ...quote.children])
      .filter((quote) => quote.buyerImUserId === buyerImUserId && isOpenQuote(quote));
  return sendOnce({
    kind: `offer ${buyerImUserId}`,
    content: offer,
    clue: (await fetchOpen()).map(({ id }) => id),
    find: async ({ clue: before }) => (await fetchOpen()).find(({ id }) => !before.includes(id)),
    send: (requestId) =>
      callApi('POST', `${QUOTES}/${name}`, description, {
        body: { ...offer, requestId },
        read: requireQuote,
      }),
    isOver: (quote) => !isOpenQuote(quote),
  });
}

/** A provider's offer, in one of the directions that he serves. */
export const sendProviderOffer = (authorizationId: string, offer: Offer) =>
  sendOffer('provider', { authorizationId }, offer);

/** An offer of customer service. */
export const sendDirectOffer = (scope: { gameId: string; serviceType: string }, offer: Offer) =>
  sendOffer('direct', scope, offer);
