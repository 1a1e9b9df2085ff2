import { ArrivedBefore } from '@/core/network';
import { activeAccountId, globalCache } from '@/core/storage/cache_store';
import { knownObject } from '@/core/values/readers';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { payGateway } from './pay_gateway';
import { isPaid, isPending, type PayableOrder, passUnanswered } from './payable_order';
import { type PollTexts, pollUntilPaid } from './poll_until_paid';

/** Until then a payment may still arrive. */
const LIFETIME = 24 * 3600_000;
/** Later a payment app may take the order for outdated. */
const PAYABLE_MS = 3600_000;

interface OpenOrder {
  /** What was chosen, as text. */
  choice: string;
  order: PayableOrder;
  createdAt: number;
}

/**
 * A payment in WeChat or Alipay, from its order to the backend's word. The phone may end this app while the payment
 * app is in front, and what was given up can still be paid there. So the device remembers the order of each account:
 * the same choice pays that one and never a second, and whoever went away hears of it when he is back.
 */
export class AppPayment {
  constructor(
    private readonly name: string,
    private readonly fetchOrder: (orderNo: string) => Promise<PayableOrder>,
    private readonly texts: PollTexts,
  ) {}

  /** Nothing is opened for somebody who has left, perhaps for another account. */
  async pay(scope: ScreenScope, choice: string, create: () => Promise<PayableOrder>): Promise<void> {
    scope.secondTries.forget(this);
    const store = this.open();
    const order = (await this.findOpen(choice)) ?? (await create());
    if (!scope.isShown) return;
    if (store.read()?.order.orderNo !== order.orderNo) store.keep({ choice, order, createdAt: Date.now() });
    const fetchOrder = () => this.fetchOrder(order.orderNo);
    if (!isPaid(order)) await payGateway.pay(order, async () => isPaid(await fetchOrder()));
    await pollUntilPaid(fetchOrder, this.texts);
    if (scope.isShown) store.forget();
  }

  /**
   * Answers whether a payment has arrived for which nobody waited any more; true only once. While it is open, it is
   * asked for again, and `tell` hears of it.
   */
  async hasArrived(scope: ScreenScope, tell: () => void): Promise<boolean> {
    const store = this.open();
    const open = store.read();
    if (!open) return false;
    const { orderNo } = open.order;
    const now = await this.fetchOrder(orderNo).catch(() => open.order);
    if (!scope.isShown || store.read()?.order.orderNo !== orderNo) return false;
    if (isPending(now)) {
      scope.secondTries.note(this, () => this.hasArrived(scope, tell));
      return false;
    }
    scope.secondTries.forget(this);
    store.forget();
    if (isPaid(now)) tell();
    return isPaid(now);
  }

  /** What the last payment was for, if it can still be paid or has been. */
  private async findOpen(choice: string): Promise<PayableOrder | undefined> {
    const store = this.open();
    const open = store.read();
    if (!open) return undefined;
    const now = await this.fetchOrder(open.order.orderNo).catch(passUnanswered);
    const isSame = open.choice === choice;
    if (now && isPaid(now)) {
      if (isSame) return now;
      store.forget();
      throw new ArrivedBefore();
    }
    const isPayable = now && isPending(now) && Date.now() - open.createdAt < PAYABLE_MS;
    return isSame && isPayable ? open.order : undefined;
  }

  private open() {
    const key = `open_payment.${this.name}.${activeAccountId()}`;
    return {
      read: () => knownObject(globalCache.read(key)) as unknown as OpenOrder | undefined,
      keep: (open: OpenOrder) => globalCache.keep(key, open, LIFETIME),
      forget: () => globalCache.remove(key),
    };
  }
}
