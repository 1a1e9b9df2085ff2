import { ResultWaiter } from '@/wallet/payments/result_waiter';

const IDLE_TIMEOUT_MS = 800;

/**
 * Collects earlier purchases while the App Store delivers them again. It does not mark the last one, so the
 * restore ends when deliveries stop.
 */
export class StoreRestore {
  /** The first failure. */
  failure: unknown;
  /** The deliveries have stopped without an error from the App Store. */
  isComplete = false;
  private readonly delivered = new Set<string>();
  private readonly waiter = new ResultWaiter<number>();
  private found = 0;
  /** The number of deliveries being processed, plus the call to the App Store. */
  private underWay = 1;
  private quiet: ReturnType<typeof setTimeout> | undefined;

  /** Resolves with the number of valid purchases. Fails only if there are none. */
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

  forget(productId: string) {
    this.delivered.delete(productId);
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
    }, IDLE_TIMEOUT_MS);
  }

  abort(error: unknown) {
    this.stop();
    this.waiter.fail(error);
  }

  stop() {
    clearTimeout(this.quiet);
  }
}
