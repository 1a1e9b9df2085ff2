import { formatMoney } from '@/core/money';
import { backendNow } from '@/core/values/backend_time';
import { percentText } from '@/core/values/numbers';
import { formatShortDateTime } from '@/core/values/times';
import { isExternalOrder, type ServiceOrder } from '../service_order';
import { finishKindOf, hasStartProof, proofKindLabel, startKindOf } from './order_proofs';

type Hint = (order: ServiceOrder) => string;

/** The buyer may still request after-sales service. */
export const isAfterSaleOpen = ({ afterSaleDeadline }: ServiceOrder): boolean =>
  afterSaleDeadline !== undefined && backendNow() < afterSaleDeadline.getTime();

export const payHint: Hint = ({ payDeadline }) =>
  payDeadline
    ? `请在 ${formatShortDateTime(payDeadline)} 前完成支付，超时订单将自动关闭`
    : '付款后订单才会派给大神';

export const awaitedPaymentHint: Hint = ({ payDeadline }) =>
  payDeadline
    ? `等待老板付款，${formatShortDateTime(payDeadline)} 前未付款订单将自动关闭`
    : '老板还没付款，支付后会自动通知你';

export const hallHint = ({ hallDeadline }: ServiceOrder, withoutDeadline: string): string =>
  hallDeadline ? `${formatShortDateTime(hallDeadline)} 前可抢，超时可能取消` : withoutDeadline;

export const progressHint: Hint = ({ progress }) =>
  progress > 0 ? `大神正在服务，进度 ${Math.min(progress, 100)}%` : '订单进行中';

export const acceptedHint: Hint = (order) =>
  hasStartProof(order)
    ? `已接单，开始服务后上传${proofKindLabel(finishKindOf(order))}`
    : `已接单，记得上传${proofKindLabel(startKindOf(order))}`;

export function submittedHint({ frozen, autoConfirmTime }: ServiceOrder): string {
  if (frozen) return '订单客服核查中，自动确认已暂停';
  if (!autoConfirmTime) return '待老板核对，超时将自动确认并结算';
  return `待老板核对，${formatShortDateTime(autoConfirmTime)} 前未处理将自动确认`;
}

export function completedHint(order: ServiceOrder): string {
  const { reviewed, rating, afterSaleDeadline } = order;
  const end = reviewed && rating !== undefined ? `已完成，你的评分 ${rating} 星` : '订单已完成';
  if (!afterSaleDeadline || !isAfterSaleOpen(order)) return end;
  return `${end}，${formatShortDateTime(afterSaleDeadline)} 前可申请售后`;
}

export function earnedHint({ settled, settledAmount, giftName }: ServiceOrder): string {
  if (settled && settledAmount > 0) return `订单已完成，已结算 ${formatMoney(settledAmount)}`;
  return giftName ? `订单已完成，收到 ${giftName}` : '订单已完成';
}

export const shareEarnedHint: Hint = ({ settled, settledAmount }) =>
  settled && settledAmount > 0 ? `订单已完成，你分到 ${formatMoney(settledAmount)}` : '订单已完成';

export function cancelledHint(order: ServiceOrder): string {
  if (isExternalOrder(order)) return '订单已取消，款项请在原下单渠道处理';
  return order.payTime ? '订单已取消，款项已原路退回' : '订单已取消';
}

const disputeHints: Record<string, string> = {
  OPEN: '纠纷已提交，等待平台处理',
  PROCESSING: '平台正在处理本次纠纷',
  REJECTED: '纠纷已驳回，订单已恢复',
  CANCELLED: '纠纷已撤回，订单已恢复',
};

export function disputeHint({ dispute }: ServiceOrder): string {
  if (dispute?.status === 'RESOLVED') return dispute.decisionReason || '纠纷已裁定';
  return disputeHints[dispute?.status ?? ''] ?? '纠纷处理中，客服会联系你';
}

/** What the owner of a split order is waiting for. Undefined if nothing blocks the next step. */
export function splitBlockHint({ split, status }: ServiceOrder): string | undefined {
  if (split?.viewerRole !== 'OWNER') return undefined;
  const open = split.slots.filter((slot) => slot.status !== 'ACCEPTED').length;
  if (status === 'ACCEPTED') {
    return open ? `拆分的订单还有 ${open} 份没被接受，全部接受后才能开始` : undefined;
  }
  if (status !== 'IN_SERVICE') return undefined;
  if (open) return `还有 ${open} 份没人接受，收回或等对方接受后才能结单`;
  const late = split.slots.find(({ startProof, finishProof }) => !startProof || !finishProof);
  if (!late) return undefined;
  const name = `「${late.member?.nickname || '分份成员'}」`;
  if (late.stalledReclaimable) return `${name}超时没传开始截图，可在下方拆单分成里收回这份后再结单`;
  if (late.startProof) return `等${name}完成服务并上传完单截图后才能结单，长时间没有完成请联系客服`;
  return `等${name}上传开始和完单截图后才能结单（超过 ${split.proofTimeoutHours} 小时仍未传开始截图可收回）`;
}

/** The percentage of a member's own share. */
export function ownPercentText({ split }: ServiceOrder): string {
  const slot = split?.slots.find(({ slotNo }) => slotNo === split.viewerSlotNo);
  return slot ? percentText(slot.percent) : '约定比例';
}

export const invitationHint: Hint = (order) =>
  `接受后需上传自己的开始和完单截图，收入按 ${ownPercentText(order)} 分成`;
