import { reaction } from 'mobx';
import { isConnected } from '@/platform/connectivity';
import { lifecycle } from '@/platform/lifecycle';

const RETRY_DELAYS_MS = [2_000, 5_000, 15_000, 30_000];

const canAsk = () => lifecycle.state === 'resumed' && isConnected();

interface Failed {
  ask: () => unknown;
  tries: number;
  timer?: ReturnType<typeof setTimeout>;
}

/**
 * Retries failed requests after 2, 5, 15 and 30 seconds while the page is visible, and later only when the
 * network is back or the user returns.
 */
export class BackgroundRetries {
  private static readonly waiting = new Set<BackgroundRetries>();
  private readonly failed = new Map<unknown, Failed>();
  private isOver = false;

  static {
    reaction(
      canAsk,
      (can) => can && [...BackgroundRetries.waiting].forEach((tries) => void tries.retryNow()),
    );
  }

  constructor(private readonly isLookedAt = () => true) {}

  /** Adds a failed request. Each further failure lengthens its delay. */
  schedule(key: unknown, ask: () => unknown) {
    if (this.isOver) return;
    const tries = this.failed.get(key)?.tries ?? 0;
    this.cancel(key);
    const pause = RETRY_DELAYS_MS[tries];
    const again = () => canAsk() && this.isLookedAt() && ask();
    this.failed.set(key, {
      ask,
      tries: tries + 1,
      timer: pause === undefined ? undefined : setTimeout(again, pause),
    });
    BackgroundRetries.waiting.add(this);
  }

  /** The request has succeeded or is no longer needed. */
  cancel(key: unknown) {
    clearTimeout(this.failed.get(key)?.timer);
    this.failed.delete(key);
    if (!this.failed.size) BackgroundRetries.waiting.delete(this);
  }

  clear() {
    for (const key of [...this.failed.keys()]) this.cancel(key);
  }

  /** Ends all retries, also for requests that are still in flight and fail later. */
  stop() {
    this.isOver = true;
    this.clear();
  }

  /** Retries at once: the page is visible again or the network is back. */
  retryNow() {
    if (!this.isLookedAt()) return;
    for (const failure of [...this.failed.values()]) {
      clearTimeout(failure.timer);
      failure.tries = 0;
      failure.ask();
    }
  }
}
