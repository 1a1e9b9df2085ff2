import type { Account } from '../../accounts';
import type { World } from '../../world';
import { offerView } from '../order_view';
import { mayChangeStaff } from './changes';
import { childrenOf, endReasonFor, isOpen, isTalk, type Quote } from './quote';

type QuoteView = Record<string, unknown> & { children: QuoteView[] };

export function quoteView(world: World, quote: Quote, me: Account): QuoteView {
  const { buyer, issuer, offer, status, parent } = quote;
  const children = childrenOf(world, quote);
  const count = (wanted: Quote['status']) => children.filter((child) => child.status === wanted).length;
  const { packageName, ...what } = offerView(world, offer);
  return {
    id: quote.id,
    quoteNo: quote.quoteNo,
    orderSource: quote.source,
    quoteKind: offer.template ? 'PACKAGE' : 'CUSTOM',
    issuerType: quote.issuerType,
    viewerRole: buyer === me ? 'BUYER' : 'ISSUER',
    status,
    ...what,
    title: isTalk(quote) ? '' : packageName,
    description: isTalk(quote) ? '' : offer.description,
    requirementText: isTalk(quote) ? offer.description : '',
    amount: offer.cents / 100,
    buyerName: buyer.nickname,
    buyerAvatar: buyer.avatar,
    buyerImUserId: buyer.imUserId,
    issuerName: issuer.nickname,
    issuerAvatar: issuer.avatar,
    issuerImUserId: issuer.imUserId,
    csAcceptedTime: quote.acceptedAt ?? null,
    expireTime: isOpen(quote) ? quote.expiresAt : null,
    orderId: quote.orderId,
    endReason: endReasonFor(me, quote),
    version: quote.version,
    createTime: quote.createdAt,
    csOffline: quote.issuerType === 'ORDER_SERVICE' && mayChangeStaff(world, quote),
    parentQuoteId: parent?.id ?? '',
    sentCount: children.length,
    paidCount: count('PAID'),
    pendingCount: count('SENT'),
    children: children.map((child) => quoteView(world, child, me)),
  };
}
