import { notifyOtherWindows } from '@/chat_service/other_windows';
import { apiRequest, bareId, callApi, readApiEnvelope, requireJsonObject, sendOnce } from '@/core/network';
import { FormatError } from '@/core/values/errors';
import { type JsonObject, requiredText, textOf, textsIn } from '@/core/values/readers';
import { RecordChanges } from '@/core/values/record_changes';
import type { OfferContent } from '@/orders/quotes/quotes_api';
import { readStaffOrder, readStaffOrderSummary, type StaffOrder } from './staff_order';

const DESK = '/app/staff/order';
const orderPath = (orderId: string) => `${DESK}/orders/${encodeURIComponent(orderId)}`;

/** Changes that the signed-in staff member makes to orders. */
export const staffOrderChanges = new RecordChanges<StaffOrder>();
staffOrderChanges.listen(notifyOtherWindows);

const fetchObject = <T>(
  path: string,
  description: string,
  read: (json: JsonObject) => T,
  query?: Record<string, string>,
) =>
  callApi('GET', path, description, {
    query,
    read: (data) => read(requireJsonObject(data, `${description}失败：对象格式异常`)),
  });

export const QUEUE_PAGE_SIZE = 20;

/** Without a status, returns all open orders. */
export const fetchStaffOrders = (pageNum: number, status = '') =>
  callApi('GET', `${DESK}/orders`, '获取待办订单', {
    query: { pageNum, pageSize: QUEUE_PAGE_SIZE, status: status || undefined },
    readRow: readStaffOrder,
  });

export const fetchStaffOrder = (orderId: string) =>
  fetchObject(orderPath(orderId), '获取订单详情', readStaffOrder);

export const fetchStaffOrderSummary = () =>
  fetchObject(`${DESK}/summary`, '获取订单工作概览', readStaffOrderSummary);

const changeOrder = (orderId: string, name: string, description: string, body: object = {}) =>
  callApi('POST', `${orderPath(orderId)}/${name}`, description, { ifLost: 'repeatWithId', body });

export const publishStaffOrder = (orderId: string) => changeOrder(orderId, 'publish', '发布到接单大厅');

export const freezeStaffOrder = (orderId: string, reason: string) =>
  changeOrder(orderId, 'freeze', '冻结订单', { reason });

export const unfreezeStaffOrder = (orderId: string, reason: string) =>
  changeOrder(orderId, 'unfreeze', '解冻订单', { reason });

export const withdrawManualEntry = (orderId: string, reason: string) =>
  changeOrder(orderId, 'cancel', '撤销录单', { reason });

export const confirmExternalRefund = (orderId: string, remark: string) =>
  changeOrder(orderId, 'external-refund', '确认渠道退款', { remark });

/** Returns the chat group of an order, and adds the staff member to it. */
export const fetchOrderGroupTarget = (orderId: string) =>
  fetchObject(`${orderPath(orderId)}/im-target`, '获取订单群', (json) => {
    const { peerId, name } = textsIn(json, 'peerId', 'name');
    if (!peerId) throw new FormatError('订单群 格式异常');
    return { peerId, name };
  });

/** A registered user who placed an order elsewhere. */
export interface EntryBuyer {
  userId: string;
  account: string;
  nickname: string;
  avatar: string;
}

/** Finds the user with exactly this account. */
export async function lookupEntryBuyer(account: string): Promise<EntryBuyer> {
  const notFound = '未找到该账号';
  const query = { account: account.trim() };
  const answer = await apiRequest('GET', `${DESK}/buyer-lookup`, '查询买家账号', { query });
  const readBuyer = (data: unknown) => {
    const json = requireJsonObject(data, notFound);
    return {
      userId: requiredText(json.userId, '买家主键'),
      ...textsIn(json, 'account', 'nickname', 'avatar'),
    };
  };
  return readApiEnvelope(notFound, readBuyer, answer).data;
}

/** Checks whether an external order was entered before. */
export const checkExternalOrderNo = (orderNo: string) =>
  fetchObject(
    `${DESK}/external-check`,
    '核对订单号',
    ({ used, message }) => ({ used: textOf(used).toLowerCase() === 'true', message: textOf(message) }),
    { externalOrderNo: orderNo },
  );

export interface ManualEntry {
  gameId: string;
  serviceType: string;
  zoneId: string | undefined;
  content: OfferContent;
  buyerUserId?: string;
  externalOrderNo: string;
  /** Identifies a buyer without an account. */
  externalBuyerRef?: string;
  scheduleText: string;
  buyerNote: string;
}

/** Uses microseconds to make the id unique. */
const newEntryId = () => `cs-${Math.round((performance.timeOrigin + performance.now()) * 1000)}`;

/** Returns the number of the new order. */
export const submitManualEntry = (entry: ManualEntry): Promise<string> =>
  sendOnce({
    kind: 'manual entry',
    content: entry,
    newId: newEntryId,
    send: (requestId) => postEntry(entry, requestId),
    // The number can be used again after the entry was withdrawn.
    isOver: async () => !(await checkExternalOrderNo(entry.externalOrderNo)).used,
  });

function postEntry({ zoneId, content, ...entry }: ManualEntry, requestId: string): Promise<string> {
  const { scheduleText, buyerNote } = entry;
  return callApi('POST', `${DESK}/orders`, '录单', {
    ifLost: 'fail',
    body: {
      ...entry,
      requestId,
      zoneId: zoneId ? bareId(zoneId) : undefined,
      ...('title' in content
        ? {
            custom: true,
            customTitle: content.title,
            customDescription: content.description || undefined,
            customAmount: content.amount,
          }
        : content),
      quantity: 1,
      scheduleText: scheduleText || undefined,
      buyerNote: buyerNote || undefined,
    },
    read: (data) => {
      const orderNo = textOf(data);
      if (!orderNo) throw new FormatError('录单返回的订单号为空');
      return orderNo;
    },
  });
}
