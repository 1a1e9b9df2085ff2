import { serviceTypeShortLabel } from '@/games/service_types';
import type { OrderTone } from '../../order_status';
import { isAwaitingReception, isConsultSession, isCustomOrderQuote, type OrderQuote } from '../order_quote';

const statuses: Record<string, { label: string; tone: OrderTone }> = {
  REQUESTED: { label: '咨询中', tone: 'active' },
  SENT: { label: '待支付', tone: 'pending' },
  PAID: { label: '已支付', tone: 'done' },
  CANCELLED: { label: '已取消', tone: 'closed' },
  EXPIRED: { label: '已超时', tone: 'closed' },
};

export function quoteStatusOf(quote: OrderQuote): { label: string; tone: OrderTone } {
  const { status } = quote;
  const known = statuses[status] ?? { label: status, tone: 'closed' };
  return isAwaitingReception(quote) ? { ...known, label: '待接待' } : known;
}

export const isBuyerOf = ({ viewerRole }: OrderQuote) => viewerRole === 'BUYER';

/** The other side of a quote, with its role. */
export function counterpartOf(quote: OrderQuote): { label: string; name: string } {
  if (!isBuyerOf(quote)) return { label: '买家', name: quote.buyerName };
  return { label: isCustomOrderQuote(quote) ? '接单大神' : '订单客服', name: quote.issuerName };
}

export function originOf(quote: OrderQuote): string {
  if (isCustomOrderQuote(quote)) return '大神自定义订单';
  return isConsultSession(quote) ? '找客服咨询' : '首页自定义需求';
}

/** "星陨纪元 · 星海一区 · 陪 · 60 分钟" */
export const scopeLine = ({ gameName, zoneName, serviceType }: OrderQuote, last: string) =>
  [gameName, zoneName, serviceTypeShortLabel(serviceType, '练'), last].filter(Boolean).join(' · ');

/** The steps towards an order, and the current one. */
export function stepsOf(quote: OrderQuote): { steps: string[]; current: number } {
  const isCustom = isCustomOrderQuote(quote);
  const steps = isCustom
    ? ['大神发单', '确认支付', '自动接单']
    : ['客服接待', '发专属订单', '确认支付', '生成订单'];
  const reached: Record<string, number> = {
    REQUESTED: isAwaitingReception(quote) ? 0 : 1,
    SENT: isCustom ? 1 : 2,
    PAID: steps.length,
  };
  return { steps, current: reached[quote.status] ?? 0 };
}

/** The question before a consultation or offer is ended, and the message afterwards. */
export function endingOf(quote: OrderQuote) {
  const isBuyer = isBuyerOf(quote);
  if (isConsultSession(quote)) {
    const unpaid = quote.status === 'SENT' ? 1 : quote.pendingCount;
    return {
      title: '结束这次咨询？',
      message:
        unpaid < 1
          ? '结束后再点「找客服」会重新分配客服。'
          : `还没付款的 ${unpaid} 单会一并作废，已付款的订单不受影响。之后再点「找客服」会重新分配客服。`,
      confirmLabel: '结束咨询',
      done: '已结束咨询',
    };
  }
  const done = isBuyer ? '已取消' : '已撤回';
  if (quote.parentQuoteId) {
    return isBuyer
      ? {
          title: '不要这一单？',
          message: '取消后这一单不能再支付，咨询仍在进行，可以让客服重新发。',
          confirmLabel: '取消这一单',
          done,
        }
      : {
          title: '撤回这一单？',
          message: '撤回后买家无法再支付这一单，咨询仍在进行，可以重新发。',
          confirmLabel: '撤回',
          done,
        };
  }
  return isBuyer
    ? {
        title: '取消这份报价？',
        message: '取消后需要对方重新发送才能支付。',
        confirmLabel: '取消报价',
        done,
      }
    : {
        title: '撤回这份报价？',
        message: '撤回后买家将无法再支付，要改价需重新发送。',
        confirmLabel: '撤回',
        done,
      };
}
