import { PurchaseWaiter } from '@/wallet/payments/purchase_waiter';

const QUIET_MS = 800;

/**
 * Earlier purchases being delivered once more. The App Store does not say which is the last, so it ends when
 * nothing comes any more.
 */
export class StoreRestore {
  /** The first thing that went wrong. */
  failure: unknown;
  /** Nothing comes any more, and the App Store has reported no fault. */
  isComplete = false;
  private readonly delivered = new Set<string>();
  private readonly waiter = new PurchaseWaiter<number>();
  private found = 0;
  /** Deliveries that are still looked at, and the call to the App Store. */
  private underWay = 1;
  private quiet: ReturnType<typeof setTimeout> | undefined;

  /** How many purchases were good. Fails only when none was. */
  get result(): Promise<number> {
    return this.waiter.result;
  }

  count() {
    this.found++;
  }

  note(failure: unknown) {
    this.failure ??= failure;
  }

  begin(productIds: readonly string[]) {
    this.stop();
    this.underWay++;
    for (const id of productIds) this.delivered.add(id);
  }

  hasBrought(productId: string): boolean {
    return this.delivered.has(productId);
  }

  end() {
    this.stop();
    if (--this.underWay) return;
    this.quiet = setTimeout(() => {
      this.isComplete = true;
      if (!this.found && this.failure) this.waiter.fail(this.failure);
      else this.waiter.complete(this.found);
    }, QUIET_MS);
  }

  abort(error: unknown) {
    this.stop();
    this.waiter.fail(error);
  }

  stop() {
    clearTimeout(this.quiet);
  }
}
