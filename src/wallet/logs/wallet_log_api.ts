import { callApi, requireJsonObject } from '@/core/network';
import { writeServerTime } from '@/core/values/times';
import { readWalletLog, readWalletLogDetail } from './wallet_log';

export interface WalletLogFilter {
  direction?: 'in' | 'out';
  category?: string;
  beginTime?: Date;
}

export const fetchWalletLogs = (pageNum: number, pageSize = 20, filter: WalletLogFilter = {}) =>
  callApi('GET', '/app/wallet/balance/logs', '获取钱包流水', {
    query: {
      pageNum,
      pageSize,
      direction: filter.direction,
      category: filter.category,
      beginTime: filter.beginTime && writeServerTime(filter.beginTime),
    },
    readRow: readWalletLog,
  });

export const fetchWalletLogDetail = (id: string) =>
  callApi('GET', `/app/wallet/balance/logs/${encodeURIComponent(id)}`, '获取流水详情', {
    read: (data) => readWalletLogDetail(requireJsonObject(data, '流水详情格式异常')),
  });
