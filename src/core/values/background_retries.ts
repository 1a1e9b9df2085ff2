import { reaction } from 'mobx';
import { isConnected } from '@/platform/connectivity';
import { lifecycle } from '@/platform/lifecycle';

const RETRY_DELAYS_MS = [2_000, 5_000, 15_000, 30_000];

const canRetry = () => lifecycle.state === 'resumed' && isConnected();

interface Failed {
  request: () => unknown;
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
      canRetry,
      (can) => can && [...BackgroundRetries.waiting].forEach((retries) => void retries.retryNow()),
    );
  }

  constructor(private readonly isLookedAt = () => true) {}

  /** Retries a failed request later. The delay grows with each failure. */
  schedule(key: unknown, request: () => unknown) {
    if (this.isOver) return;
    const tries = this.failed.get(key)?.tries ?? 0;
    this.cancel(key);
    const delay = RETRY_DELAYS_MS[tries];
    const retry = () => canRetry() && this.isLookedAt() && request();
    this.failed.set(key, {
      request,
      tries: tries + 1,
      timer: delay === undefined ? undefined : setTimeout(retry, delay),
    });
    BackgroundRetries.waiting.add(this);
  }

  /** Call this when the request has succeeded or is no longer needed. */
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
      failure.request();
    }
  }
}
