import type { WalletLogFilter } from './wallet_log_api';

export const logRanges = {
  all: '全部时间',
  month: '本月',
  three_months: '近三个月',
  year: '今年',
};
export type LogRange = keyof typeof logRanges;

interface TypeChoice {
  /** The label in the list of filters. */
  label: string;
  /** A shorter label for above the logs. */
  short?: string;
  direction?: 'in' | 'out';
  /** Only shown to providers. */
  forProviders?: boolean;
}

const logTypes = {
  all: { label: '全部类型' },
  income: { label: '全部收入', short: '收入', direction: 'in' },
  expense: { label: '全部支出', short: '支出', direction: 'out' },
  recharge: { label: '充值' },
  withdraw: { label: '提现' },
  service_order: { label: '服务订单' },
  deposit: { label: '保证金', forProviders: true },
  member: { label: '权益', forProviders: true },
  premium_id: { label: '靓号' },
  gift_send: { label: '送礼' },
  gift_receive: { label: '收礼' },
} satisfies Record<string, TypeChoice>;
export type LogType = keyof typeof logTypes;

export const logTypeChoices = (isProvider: boolean) =>
  (Object.entries(logTypes) as [LogType, TypeChoice][]).filter(
    ([, { forProviders }]) => isProvider || !forProviders,
  );

export const logTypeLabel = (type: LogType) => (logTypes[type] as TypeChoice).short ?? logTypes[type].label;

export function walletLogFilter(range: LogRange, type: LogType, now = new Date()): WalletLogFilter {
  const { direction }: TypeChoice = logTypes[type];
  return {
    direction,
    category: type === 'all' || direction ? undefined : type,
    beginTime: beginOf(range, now),
  };
}

function beginOf(range: LogRange, now: Date): Date | undefined {
  const [year, month] = [now.getFullYear(), now.getMonth()];
  switch (range) {
    case 'month':
      return new Date(year, month);
    case 'three_months':
      return new Date(year, month - 2);
    case 'year':
      return new Date(year, 0);
    default:
      return undefined;
  }
}
