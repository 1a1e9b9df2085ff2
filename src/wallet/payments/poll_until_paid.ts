import { activeAccountId } from '@/core/session/active_account';
import { sessionChanged } from '@/core/session/session_scope';
import { AppError } from '@/core/values/errors';
import { PaymentUnconfirmed } from './payments';

const TIMEOUT_MS = 120_000;
const POLL_MS = 2_000;

export interface PollTexts {
  /** The error for an order that can no longer be paid. */
  closed: (payStatus: string) => string;
  /** The error for an order that stays "pending". */
  timeout: string;
}

/**
 * Polls an order until it is paid. Failed requests are repeated, as the user may have paid already.
 */
export async function pollUntilPaid<Order extends { payStatus: string }>(
  fetchOrder: () => Promise<Order>,
  { closed, timeout }: PollTexts,
): Promise<Order> {
  const deadline = Date.now() + TIMEOUT_MS;
  const accountId = activeAccountId();
  while (Date.now() < deadline) {
    const order = await fetchOrder().catch(() => undefined);
    if (activeAccountId() !== accountId) throw sessionChanged();
    const status = order?.payStatus.toLowerCase() ?? 'pending';
    if (order && status === 'paid') return order;
    if (order && status !== 'pending') throw new AppError(closed(order.payStatus));
    await new Promise((resolve) => setTimeout(resolve, POLL_MS));
  }
  throw new PaymentUnconfirmed(timeout);
}
