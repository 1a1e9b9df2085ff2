import { SessionScope } from '@/core/session/session_scope';
import type { RecordChanges } from '@/core/values/record_changes';
import { orderChanges } from './order_changes';
import { fetchServiceOrder, unlessGone } from './orders_api';

/**
 * For after a change whose answer does not say all: tells whoever shows the order what has become of it, and gives
 * it, unless it is gone. Until the backend says, it is asked again, or pages would go on to show the order as it was.
 */
export function readAgainWith<Order extends object>(
  fetch: (orderId: string) => Promise<Order>,
  changes: RecordChanges<Order>,
) {
  const scope = new SessionScope(() => undefined);
  return (orderId: string): Promise<Order | undefined> =>
    scope.reload(
      orderId,
      () => unlessGone(fetch(orderId)),
      (order) => (order ? changes.tell(orderId, order) : changes.tellGone(orderId)),
    );
}

export const readOrderAgain = readAgainWith(fetchServiceOrder, orderChanges);
