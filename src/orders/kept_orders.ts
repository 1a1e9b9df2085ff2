import { accountCopy, type DeviceCopy, refetchableCopy } from '@/core/storage/device_copy';
import { readObjects } from '@/core/values/list_readers';
import { isJsonObject, type JsonObject, objectOrUndefined, readInt, textOf } from '@/core/values/readers';
import {
  type OrderSide,
  readOrderStatus,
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

/** Updates an order in the cached tabs, and removes it from those it has left. Without `json` it is gone. */
export function updateKeptOrder(id: string, json?: JsonObject) {
  for (const side of ['buyer', 'provider'] as const) {
    for (const tab of statusGroupsFor(side)) {
      const copy = orderPageCopy(side, tab);
      const page = copy.read();
      const rows = readObjects(page?.rows, (row) => row);
      const index = rows.findIndex((row) => textOf(row.id) === id);
      // A late answer may be older than the cached order.
      if (index < 0 || (json && readInt(json.version, 0) < readInt(rows[index]!.version, 0))) continue;
      const stays = json && statusGroupOf(readOrderStatus(json.status), side) === tab;
      copy.keep({ ...page, rows: rows.toSpliced(index, 1, ...(stays ? [json] : [])) });
    }
  }
}
