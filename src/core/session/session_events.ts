type Listener = () => unknown;

class Announcement {
  private readonly listeners = new Set<Listener>();

  listen(listener: Listener): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** Runs all listeners at once and awaits them. One that hangs must not delay the others. */
  async make(): Promise<void> {
    const runs = [...this.listeners].map(async (listener) => listener());
    for (const run of await Promise.allSettled(runs)) {
      if (run.status === 'rejected') console.warn('A session listener failed', run.reason);
    }
  }
}

const cleared = new Announcement();
const refreshed = new Announcement();
const invalid = new Announcement();

/** Runs `listener` whenever the session ends: log-out, expiry, account switch. Returns an unsubscribe function. */
export const onSessionCleared = (listener: Listener) => cleared.listen(listener);
export const notifySessionCleared = () => cleared.make();

/** Runs `listener` whenever the tokens were renewed. Returns an unsubscribe function. */
export const onSessionRefreshed = (listener: Listener) => refreshed.listen(listener);
export const notifySessionRefreshed = () => refreshed.make();

/** Runs `listener` when the session has expired and cannot be renewed. Returns an unsubscribe function. */
export const onSessionInvalid = (listener: Listener) => invalid.listen(listener);
export const notifySessionInvalid = () => invalid.make();
