import { SessionScope } from '@/core/session/session_scope';
import type { RecordChanges } from '@/core/values/record_changes';
import { orderChanges } from './order_changes';
import { fetchServiceOrder, undefinedIfGone } from './orders_api';

/**
 * Returns a function that reads an order again after a change and updates all pages that show it. It retries in the
 * background after a failure. The result is undefined if the order is gone.
 */
export function readAgainWith<Order extends object>(
  fetch: (orderId: string) => Promise<Order>,
  changes: RecordChanges<Order>,
) {
  const scope = new SessionScope();
  return (orderId: string): Promise<Order | undefined> =>
    scope.reload(
      orderId,
      () => undefinedIfGone(fetch(orderId)),
      (order) => (order ? changes.notify(orderId, order) : changes.notifyRemoved(orderId)),
    );
}

export const readOrderAgain = readAgainWith(fetchServiceOrder, orderChanges);
