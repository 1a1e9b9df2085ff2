import { codeOf, objectOf } from '@/core/values/readers';

/** The viewer's side of an order. Members of a split are on the provider's side. */
export type OrderSide = 'buyer' | 'provider';

export type OrderTone = 'pending' | 'active' | 'confirm' | 'review' | 'done' | 'after' | 'closed';

interface StatusLook {
  label: string;
  tone: OrderTone;
  /** Overrides for the provider's side. */
  provider?: { label?: string; tone?: OrderTone };
}

const statuses = {
  PENDING_PAYMENT: { label: '待支付', tone: 'pending' },
  PENDING_DISPATCH: { label: '待客服安排', tone: 'pending' },
  HALL_OPEN: { label: '匹配大神中', tone: 'pending', provider: { label: '可抢单', tone: 'active' } },
  WAITING_ACCEPT: { label: '待大神接单', tone: 'pending', provider: { label: '待接单' } },
  ACCEPTED: { label: '已接单', tone: 'active', provider: { label: '待开始' } },
  IN_SERVICE: { label: '服务中', tone: 'active' },
  SUBMITTED: { label: '待确认', tone: 'confirm', provider: { label: '待老板确认' } },
  REVIEW: { label: '待评价', tone: 'review' },
  COMPLETED: { label: '已完成', tone: 'done' },
  DISPUTE: { label: '纠纷中', tone: 'after' },
  CANCELLED: { label: '已取消', tone: 'closed' },
  REFUNDED: { label: '已退款', tone: 'closed' },
  /** Any status that this version of the app does not know. */
  UNKNOWN: { label: '处理中', tone: 'closed' },
} satisfies Record<string, StatusLook>;

export type OrderStatus = keyof typeof statuses;

export function readOrderStatus(value: unknown): OrderStatus {
  const code = codeOf(value);
  return Object.hasOwn(statuses, code) ? (code as OrderStatus) : 'UNKNOWN';
}

function lookOf(status: OrderStatus, side: OrderSide): StatusLook {
  const { provider, ...look }: StatusLook = statuses[status];
  return side === 'provider' ? { ...look, ...provider } : look;
}

export const orderStatusLabel = (status: OrderStatus, side: OrderSide): string => lookOf(status, side).label;

export const orderStatusTone = (status: OrderStatus, side: OrderSide): OrderTone => lookOf(status, side).tone;

/** The service has ended, and the order's chat group with it. */
export const isEndedStatus = (status: OrderStatus): boolean => endedStatuses.includes(status);
const endedStatuses: readonly OrderStatus[] = ['REVIEW', 'COMPLETED', 'CANCELLED', 'REFUNDED'];

export type ServiceOrderTab = 'todo' | 'ongoing' | 'confirm' | 'review' | 'done' | 'after' | 'closed';

/** The statuses of each tab, in the order of the tabs. All others count as ongoing. */
const tabs: Record<OrderSide, Partial<Record<ServiceOrderTab, readonly OrderStatus[]>>> = {
  buyer: {
    todo: ['PENDING_PAYMENT'],
    ongoing: [],
    review: ['REVIEW'],
    done: ['COMPLETED'],
    after: ['DISPUTE'],
    closed: ['CANCELLED', 'REFUNDED'],
  },
  provider: {
    todo: ['PENDING_PAYMENT', 'WAITING_ACCEPT'],
    ongoing: [],
    confirm: ['SUBMITTED'],
    done: ['REVIEW', 'COMPLETED'],
    after: ['DISPUTE'],
    closed: ['CANCELLED', 'REFUNDED'],
  },
};

/** Orders without a provider do not appear in a provider's tabs. */
const notYetTaken: readonly OrderStatus[] = ['PENDING_DISPATCH', 'HALL_OPEN'];

export const statusGroupsFor = (side: OrderSide) => Object.keys(tabs[side]) as ServiceOrderTab[];

export function statusGroupOf(status: OrderStatus, side: OrderSide): ServiceOrderTab | undefined {
  const claimed = statusGroupsFor(side).find((tab) => tabs[side][tab]?.includes(status));
  if (claimed) return claimed;
  return side === 'provider' && notYetTaken.includes(status) ? undefined : 'ongoing';
}

export type StatusCounts = Readonly<Record<string, number>>;

export const readStatusCounts = (data: unknown): StatusCounts =>
  Object.fromEntries(
    Object.entries(objectOf(data))
      .filter((entry): entry is [string, number] => typeof entry[1] === 'number')
      .map(([status, count]) => [status, Math.trunc(count)]),
  );

export function groupStatusCounts(
  counts: StatusCounts,
  side: OrderSide,
): Partial<Record<ServiceOrderTab, number>> {
  const sums: Partial<Record<ServiceOrderTab, number>> = Object.fromEntries(
    statusGroupsFor(side).map((tab) => [tab, 0]),
  );
  for (const [status, count] of Object.entries(counts)) {
    const tab = statusGroupOf(readOrderStatus(status), side);
    if (tab) sums[tab] = (sums[tab] ?? 0) + count;
  }
  return sums;
}

/** The orders to load. At most one of the two lists is filled. */
export interface TabQuery {
  statuses: readonly OrderStatus[];
  excludeStatuses: readonly OrderStatus[];
}

/** Ongoing orders are loaded by exclusion, so that unknown statuses are included. */
export function tabQuery(tab: ServiceOrderTab, side: OrderSide): TabQuery {
  if (tab !== 'ongoing') return { statuses: tabs[side][tab] ?? [], excludeStatuses: [] };
  const claimed = Object.values(tabs[side]).flat();
  return { statuses: [], excludeStatuses: side === 'provider' ? [...claimed, ...notYetTaken] : claimed };
}
