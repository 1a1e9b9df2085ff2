import { isUnanswered } from '@/core/network';
import { AppError } from '@/core/values/errors';

const DEADLINE_MS = 120_000;
const PAUSE_MS = 2_000;

interface PollTexts {
  /** For an order that was closed or is otherwise beyond payment. */
  closed: (payStatus: string) => string;
  /** When there is no end to "pending". */
  timeout: string;
}

/**
 * Asks the backend for an order until it is paid. Only the backend's word counts, so a call that does not
 * get through is tried again: the user may have paid already.
 */
export async function pollUntilPaid<Order extends { payStatus: string }>(
  fetchOrder: () => Promise<Order>,
  { closed, timeout }: PollTexts,
): Promise<Order> {
  const deadline = Date.now() + DEADLINE_MS;
  while (Date.now() < deadline) {
    const order = await fetchOrder().catch(passRefusal);
    const status = order?.payStatus.toLowerCase() ?? 'pending';
    if (order && status === 'paid') return order;
    if (order && status !== 'pending') throw new AppError(closed(order.payStatus));
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
  }
  throw new AppError(timeout);
}

function passRefusal(error: unknown): undefined {
  if (!isUnanswered(error)) throw error;
}
