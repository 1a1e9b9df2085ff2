import type { OrderStatus } from '@/orders/order_status';
import type { StaffOrder, StaffOrderEvent, StaffOrderTeamMember } from './staff_order';

interface StatusLook {
  label: string;
  /** A CSS colour. */
  color: string;
  /** The current or next step. */
  hint?: string;
}

const [attention, waiting, active] = ['var(--color-warning)', 'var(--color-confirm)', 'var(--color-accent)'];
const [success, danger, closed] = [
  'var(--color-success)',
  'var(--color-danger)',
  'var(--text-color-secondary)',
];

const statuses: Record<OrderStatus, StatusLook> = {
  PENDING_PAYMENT: { label: '待支付', color: attention },
  PENDING_DISPATCH: {
    label: '待我处理',
    color: attention,
    hint: '新订单派给你了，核对需求后发布到接单大厅',
  },
  HALL_OPEN: { label: '大厅待抢', color: waiting, hint: '已发布，等待大神抢单' },
  WAITING_ACCEPT: { label: '待大神接单', color: waiting },
  ACCEPTED: { label: '已接单', color: active },
  IN_SERVICE: { label: '服务中', color: active, hint: '大神服务中' },
  SUBMITTED: { label: '待确认', color: active, hint: '已提交完成凭证，等买家确认' },
  REVIEW: { label: '待评价', color: success },
  COMPLETED: { label: '已完成', color: success },
  CANCELLED: { label: '已取消', color: closed },
  REFUNDED: { label: '已退款', color: closed },
  DISPUTE: { label: '纠纷中', color: danger, hint: '纠纷处理中，需平台介入' },
  UNKNOWN: { label: '处理中', color: closed },
};

export const staffOrderStatusLabel = (status: OrderStatus) => statuses[status].label;
export const staffOrderStatusColor = (status: OrderStatus) => statuses[status].color;
export const staffQueueHint = (status: OrderStatus) => statuses[status].hint ?? '点击查看详情';

/** Orders in these statuses cannot be frozen. */
const finalStatuses: readonly OrderStatus[] = ['COMPLETED', 'CANCELLED', 'REFUNDED'];

/** Orders with a pending refund are not published. Used by the list and the page. */
export const isPublishable = ({ status, externalRefundPending }: StaffOrder) =>
  status === 'PENDING_DISPATCH' && !externalRefundPending;

export const canBeFrozen = ({ status, frozen }: StaffOrder) => frozen || !finalStatuses.includes(status);

export const frozenText = ({ frozenReason }: StaffOrder) => `已冻结：${frozenReason || '人工核查中'}`;

const sources: Record<string, string> = {
  HOME_DISPATCH: '首页派单',
  HOME_SELF: '首页自助下单',
  HOME_CUSTOM: '首页自定义需求',
  CS_ENTRY: '客服录单',
  EXTERNAL_CHANNEL: '外部渠道',
  PROFILE_PACKAGE: '大神主页下单',
  PRIVATE_CHAT_PACKAGE: '私聊套餐',
  CUSTOM_ORDER: '自定义单',
};

export const orderSourceLabel = (source: string) => sources[source] ?? source;

const shares: Record<string, string> = {
  OWNER: '主接单',
  ACCEPTED: '已接受',
  INVITED: '待对方接受',
  OPEN: '待分享',
};

/** The role and percentage of a member. */
export function teamPartOf({ owner, slotNo, status, percent }: StaffOrderTeamMember): string {
  const part = owner ? [shares.OWNER] : [`第 ${slotNo} 份`, shares[status] ?? status];
  return [...part, `${percent}%`].join(' · ');
}

const disputes: Record<string, string> = {
  OPEN: '待受理',
  PROCESSING: '处理中',
  RESOLVED: '已裁定',
  CANCELLED: '已撤回',
  REJECTED: '已驳回',
};

export const staffDisputeStatusLabel = (status: string) => disputes[status] ?? '处理中';
export const isDisputeOpen = (status: string) => ['OPEN', 'PROCESSING'].includes(status);

const applicants: Record<string, string> = { BUYER: '买家', PROVIDER: '大神' };
export const disputeApplicantLabel = (role: string) => applicants[role] ?? '—';

/** The events of an order, newest first. Without any from the backend, they are derived from the order's times. */
export function buildProgressEntries(order: StaffOrder): StaffOrderEvent[] {
  if (order.events.length) return order.events.filter(({ time }) => time);
  const entry = (title: string, time: Date | undefined, description = '') => ({ title, time, description });
  return [
    entry('创建订单', order.createTime, orderSourceLabel(order.source)),
    entry('买家已付款', order.payTime),
    entry('发布到接单大厅', order.hallPublishTime),
    entry(order.grabSource === 'AUTO' ? '系统派给大神' : '大神抢单成功', order.grabTime, order.providerName),
    entry('订单冻结', order.frozen ? order.frozenTime : undefined, order.frozenReason),
  ]
    .filter(({ time }) => time)
    .sort((a, b) => b.time!.getTime() - a.time!.getTime());
}

/** 45 秒, 2 分, 2 分 5 秒 */
export function formatResponseDuration(seconds: number | undefined): string {
  if (!seconds || seconds < 0) return '—';
  if (seconds < 60) return `${seconds} 秒`;
  const rest = seconds % 60;
  return `${Math.floor(seconds / 60)} 分${rest ? ` ${rest} 秒` : ''}`;
}
