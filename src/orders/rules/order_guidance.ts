import {
  type OrderSide,
  type OrderStatus,
  type OrderTone,
  orderStatusLabel,
  orderStatusTone,
} from '../order_status';
import { isExternalOrder, type ServiceOrder } from '../service_order';
import {
  acceptedHint,
  awaitedPaymentHint,
  cancelledHint,
  completedHint,
  disputeHint,
  earnedHint,
  hallHint,
  invitationHint,
  isAfterSaleOpen,
  payHint,
  progressHint,
  shareEarnedHint,
  splitBlockHint,
  submittedHint,
} from './order_hints';
import { hasStartProof, missingProofKind, proofKindLabel, startKindOf } from './order_proofs';

export type OrderAction =
  | 'PAY'
  | 'CANCEL'
  | 'CONFIRM'
  | 'DISPUTE'
  | 'REVIEW'
  | 'CANCEL_DISPUTE'
  | 'GRAB'
  | 'ACCEPT'
  | 'REJECT'
  | 'START'
  | 'PROOF'
  | 'SUBMIT'
  | 'SPLIT_ACCEPT'
  | 'SPLIT_REJECT';

/** The actions and texts of an order in its current state. */
export interface OrderGuidance {
  /** The main action, or "查看详情" if there is none. */
  label: string;
  action: OrderAction | undefined;
  hint: string;
  tone: OrderTone;
  /** The secondary actions. */
  buttons: readonly OrderActionButton[];
}

export interface OrderActionButton {
  action: OrderAction;
  label: string;
  destructive?: boolean;
}

/** Defaults: no action, no buttons, and the tone of the status. */
type Guide = (order: ServiceOrder) => Partial<OrderGuidance> & { hint: string };

const cancel: OrderActionButton = { action: 'CANCEL', label: '取消订单', destructive: true };
const intervene: OrderActionButton = { action: 'DISPUTE', label: '申请介入' };
const afterSale = (order: ServiceOrder): OrderActionButton[] =>
  isAfterSaleOpen(order) ? [{ action: 'DISPUTE', label: '申请售后' }] : [];

const inDispute: Guide = (order) => ({
  hint: disputeHint(order),
  buttons: order.dispute?.canCancel
    ? [{ action: 'CANCEL_DISPUTE', label: '撤回纠纷', destructive: true }]
    : [],
});

const sameForBoth = {
  DISPUTE: inDispute,
  CANCELLED: (order) => ({ hint: cancelledHint(order) }),
  REFUNDED: (order) => ({
    hint: isExternalOrder(order) ? '订单已退款，款项由客服在原下单渠道退回' : '订单已退款',
  }),
  UNKNOWN: () => ({ hint: '订单状态更新中' }),
} satisfies Partial<Record<OrderStatus, Guide>>;

const buyerGuides: Record<OrderStatus, Guide> = {
  ...sameForBoth,
  PENDING_PAYMENT: (order) => ({ action: 'PAY', label: '去支付', hint: payHint(order), buttons: [cancel] }),
  PENDING_DISPATCH: () => ({ hint: '客服正在为你匹配大神，请耐心等待', buttons: [cancel] }),
  HALL_OPEN: (order) => ({ hint: hallHint(order, '正在等待大神接单'), buttons: [cancel] }),
  WAITING_ACCEPT: () => ({ hint: '等待大神接单，超时未接会自动退款', buttons: [cancel] }),
  ACCEPTED: () => ({ hint: '大神已接单，等待开始服务', buttons: [intervene] }),
  IN_SERVICE: (order) => ({ hint: progressHint(order), buttons: [intervene] }),
  SUBMITTED: ({ frozen }) => ({
    action: 'CONFIRM',
    label: '确认完成',
    hint: frozen ? '订单客服核查中，自动确认已暂停；核对无误可手动确认' : '大神已提交完成凭证，请核对后确认',
    buttons: [intervene],
  }),
  REVIEW: (order) => ({
    action: 'REVIEW',
    label: '评价大神',
    hint: '订单已结算，评价一下本次服务',
    buttons: afterSale(order),
  }),
  COMPLETED: (order) => ({ hint: completedHint(order), buttons: afterSale(order) }),
};

const providerGuides: Record<OrderStatus, Guide> = {
  ...sameForBoth,
  PENDING_PAYMENT: (order) => ({ hint: awaitedPaymentHint(order), tone: 'closed' }),
  PENDING_DISPATCH: () => ({ hint: '客服正在安排大神，暂无需操作', tone: 'closed' }),
  HALL_OPEN: (order) => ({
    action: 'GRAB',
    label: '抢单',
    hint: hallHint(order, '先到先得，抢到即归你'),
  }),
  WAITING_ACCEPT: () => ({
    action: 'ACCEPT',
    label: '接单',
    hint: '老板已付款，等待你接单',
    buttons: [{ action: 'REJECT', label: '拒绝接单', destructive: true }],
  }),
  ACCEPTED: (order) => {
    const blocked = splitBlockHint(order);
    const proof: OrderActionButton = { action: 'PROOF', label: `上传${proofKindLabel(startKindOf(order))}` };
    return {
      ...(!blocked && { action: 'START', label: '开始服务' }),
      hint: blocked ?? acceptedHint(order),
      buttons: hasStartProof(order) ? [intervene] : [proof, intervene],
    };
  },
  IN_SERVICE: (order) => ({ ...inServiceGuide(order), buttons: [intervene] }),
  SUBMITTED: (order) => ({ hint: submittedHint(order), buttons: [intervene] }),
  REVIEW: () => ({ hint: '款项已结算，等老板评价' }),
  COMPLETED: (order) => ({ hint: earnedHint(order) }),
};

function inServiceGuide(order: ServiceOrder): ReturnType<Guide> {
  const missing = missingProofKind(order);
  if (missing) return uploadGuide(missing);
  const blocked = splitBlockHint(order);
  if (blocked) return { hint: blocked };
  return { action: 'SUBMIT', label: '申请结单', hint: '开始和完成凭证已齐，提交给老板确认' };
}

function uploadGuide(kind: string, whose = ''): ReturnType<Guide> {
  const label = proofKindLabel(kind);
  return { action: 'PROOF', label: `上传${label}`, hint: `${whose}${label}还没传` };
}

/** For members of a split. They upload their own screenshots; the owner moves the order on. */
const memberGuides: Partial<Record<OrderStatus, Guide>> = {
  ACCEPTED: (order) => ({
    ...ownProofGuide(order, '已就绪，等主接单人开始服务'),
    buttons: [{ action: 'SPLIT_REJECT', label: '退出分份', destructive: true }],
  }),
  IN_SERVICE: (order) => ownProofGuide(order, '你的开始和完成截图已齐，等主接单人提交结单'),
  REVIEW: (order) => ({ hint: shareEarnedHint(order), tone: 'done' }),
  COMPLETED: (order) => ({ hint: shareEarnedHint(order) }),
};

function ownProofGuide(order: ServiceOrder, whenReady: string): ReturnType<Guide> {
  const missing = missingProofKind(order);
  return missing ? uploadGuide(missing, '你的') : { hint: whenReady };
}

const invitedGuide: Guide = (order) =>
  ['ACCEPTED', 'IN_SERVICE'].includes(order.status)
    ? {
        action: 'SPLIT_ACCEPT',
        label: '接受分份',
        hint: invitationHint(order),
        tone: 'pending',
        buttons: [{ action: 'SPLIT_REJECT', label: '拒绝', destructive: true }],
      }
    : { hint: '订单已提交完成或已结束，这份邀请已失效', tone: 'closed' };

function guideOf({ viewerRole, split, status }: ServiceOrder, side: OrderSide): Guide {
  if (side === 'buyer') return buyerGuides[status];
  if (viewerRole !== 'MEMBER') return providerGuides[status];
  if (split?.viewerSlotStatus === 'INVITED') return invitedGuide;
  return memberGuides[status] ?? (() => ({ hint: orderStatusLabel(status, side) }));
}

/** The single source for what can be done with an order. */
export const orderGuidance = (order: ServiceOrder, side: OrderSide): OrderGuidance => ({
  label: '查看详情',
  action: undefined,
  tone: orderStatusTone(order.status, side),
  buttons: [],
  ...guideOf(order, side)(order),
});

/** The viewer's side, for pages that were not opened from a list of one side. */
export const orderSideOf = ({ viewerRole }: ServiceOrder): OrderSide =>
  ['PROVIDER', 'MEMBER'].includes(viewerRole) ? 'provider' : 'buyer';
