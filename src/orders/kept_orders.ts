import { accountCopy, type DeviceCopy, refetchableCopy } from '@/core/storage/device_copy';
import { readObjects } from '@/core/values/list_readers';
import { isJsonObject, type JsonObject, objectOrUndefined, textOf } from '@/core/values/readers';
import { type OrderSide, readStatusCounts, type ServiceOrderTab, statusGroupsFor } from './order_status';

/** The cached first page of a tab. */
export const orderPageCopy = (side: OrderSide, tab: ServiceOrderTab): DeviceCopy<JsonObject> =>
  refetchableCopy(`orders_v1_${side}_${tab}`, objectOrUndefined);

/** The cached number of orders in each status. */
export const orderCountsCopy = (side: OrderSide) =>
  accountCopy(`order_counts_v1_${side}`, (stored) =>
    isJsonObject(stored) ? readStatusCounts(stored) : undefined,
  );

/** Removes a changed order from the cache, which would show it in its old state. */
export function dropKeptOrder(id: string | undefined) {
  for (const side of ['buyer', 'provider'] as const) {
    for (const tab of statusGroupsFor(side)) {
      const copy = orderPageCopy(side, tab);
      const page = copy.read();
      const rows = readObjects(page?.rows, (row) => row);
      const others = rows.filter((row) => textOf(row.id) !== id);
      if (others.length < rows.length) copy.keep({ ...page, rows: others });
    }
  }
}
