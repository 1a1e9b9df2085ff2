import { reaction } from 'mobx';
import { isConnected } from '@/platform/connectivity';
import { lifecycle } from '@/platform/lifecycle';

const PAUSES_MS = [2_000, 5_000, 15_000, 30_000];

const canAsk = () => lifecycle.state === 'resumed' && isConnected();

interface Failed {
  ask: () => unknown;
  tries: number;
  timer?: ReturnType<typeof setTimeout>;
}

/**
 * Asks again for what failed: after 2, 5, 15 and 30 seconds while somebody looks, and after that only when the
 * line returns or the user comes back.
 */
export class SecondTries {
  private static readonly waiting = new Set<SecondTries>();
  private readonly failed = new Map<unknown, Failed>();
  private isOver = false;

  static {
    reaction(canAsk, (can) => can && [...SecondTries.waiting].forEach((tries) => void tries.askNow()));
  }

  constructor(private readonly isLookedAt = () => true) {}

  /** It failed, perhaps once more. */
  note(key: unknown, ask: () => unknown) {
    if (this.isOver) return;
    const tries = this.failed.get(key)?.tries ?? 0;
    this.forget(key);
    const pause = PAUSES_MS[tries];
    const again = () => canAsk() && this.isLookedAt() && ask();
    this.failed.set(key, {
      ask,
      tries: tries + 1,
      timer: pause === undefined ? undefined : setTimeout(again, pause),
    });
    SecondTries.waiting.add(this);
  }

  /** It came, or nobody wants it any more. */
  forget(key: unknown) {
    clearTimeout(this.failed.get(key)?.timer);
    this.failed.delete(key);
    if (!this.failed.size) SecondTries.waiting.delete(this);
  }

  clear() {
    for (const key of [...this.failed.keys()]) this.forget(key);
  }

  /** Nobody is left to ask for, not even for what is still under way and fails later. */
  end() {
    this.isOver = true;
    this.clear();
  }

  /** Somebody looks again, or there is a line again. */
  askNow() {
    if (!this.isLookedAt()) return;
    for (const failure of [...this.failed.values()]) {
      clearTimeout(failure.timer);
      failure.tries = 0;
      failure.ask();
    }
  }
}
