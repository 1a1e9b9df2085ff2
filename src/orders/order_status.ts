import { codeOf, objectOf } from '@/core/values/readers';

/** From which side somebody looks at an order. Who holds a share of it stands on the provider's. */
export type OrderSide = 'buyer' | 'provider';

/** How a status is presented. */
export type OrderTone = 'pending' | 'active' | 'confirm' | 'review' | 'done' | 'after' | 'closed';

interface StatusLook {
  label: string;
  tone: OrderTone;
  /** Where the provider's side differs. */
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
  /** Each that the backend has and this app does not know yet. */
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

/** The service is over, and with it the order's group. */
export const isEndedStatus = (status: OrderStatus): boolean => endedStatuses.includes(status);
const endedStatuses: readonly OrderStatus[] = ['REVIEW', 'COMPLETED', 'CANCELLED', 'REFUNDED'];

export type ServiceOrderTab = 'todo' | 'ongoing' | 'confirm' | 'review' | 'done' | 'after' | 'closed';

/** What each tab of a side claims, in the order of the tabs. All that nobody claims is ongoing. */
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

/** No provider has these orders yet, so they stand under none of a provider's tabs. */
const notYetTaken: readonly OrderStatus[] = ['PENDING_DISPATCH', 'HALL_OPEN'];

export const statusGroupsFor = (side: OrderSide) => Object.keys(tabs[side]) as ServiceOrderTab[];

export function statusGroupOf(status: OrderStatus, side: OrderSide): ServiceOrderTab | undefined {
  const claimed = statusGroupsFor(side).find((tab) => tabs[side][tab]?.includes(status));
  if (claimed) return claimed;
  return side === 'provider' && notYetTaken.includes(status) ? undefined : 'ongoing';
}

export type StatusCounts = Readonly<Record<string, number>>;

/** How many orders there are in each status. */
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

/** Which orders a list asks for; at most one of the two holds something. */
export interface TabQuery {
  statuses: readonly OrderStatus[];
  excludeStatuses: readonly OrderStatus[];
}

/** The ongoing ones are asked for by what they are not, so that a status nobody knows yet is among them. */
export function tabQuery(tab: ServiceOrderTab, side: OrderSide): TabQuery {
  if (tab !== 'ongoing') return { statuses: tabs[side][tab] ?? [], excludeStatuses: [] };
  const claimed = Object.values(tabs[side]).flat();
  return { statuses: [], excludeStatuses: side === 'provider' ? [...claimed, ...notYetTaken] : claimed };
}
