import { accountCopy, type DeviceCopy, refetchableCopy } from '@/core/storage/device_copy';
import { readObjects } from '@/core/values/list_readers';
import { isJsonObject, type JsonObject, objectOrUndefined, textOf } from '@/core/values/readers';
import {
  type OrderSide,
  type OrderStatus,
  readStatusCounts,
  type ServiceOrderTab,
  statusGroupOf,
  statusGroupsFor,
} from './order_status';

/** The cached first page of a tab. */
export const orderPageCopy = (side: OrderSide, tab: ServiceOrderTab): DeviceCopy<JsonObject> =>
  refetchableCopy(`orders_v1_${side}_${tab}`, objectOrUndefined);

/** The cached number of orders in each status. */
export const orderCountsCopy = (side: OrderSide) =>
  accountCopy(`order_counts_v1_${side}`, (stored) =>
    isJsonObject(stored) ? readStatusCounts(stored) : undefined,
  );

/**
 * Removes a changed order from the cache, which would show it in its old state. If it stays in its tab, the orders below
 * it are removed too: they would move down when it comes back.
 */
export function dropKeptOrder(id: string | undefined, status: OrderStatus | undefined) {
  for (const side of ['buyer', 'provider'] as const) {
    for (const tab of statusGroupsFor(side)) {
      const copy = orderPageCopy(side, tab);
      const page = copy.read();
      const rows = readObjects(page?.rows, (row) => row);
      const index = rows.findIndex((row) => textOf(row.id) === id);
      if (index < 0) continue;
      const stays = status && statusGroupOf(status, side) === tab;
      copy.keep({ ...page, rows: rows.toSpliced(index, stays ? rows.length : 1) });
    }
  }
}
