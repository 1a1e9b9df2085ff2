type Listener = () => unknown;

class Announcement {
  private readonly listeners = new Set<Listener>();

  listen(listener: Listener): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /**
   * Runs all listeners and waits for them. None waits for another: one that hangs would let those after it
   * clear away what belongs to the next user.
   */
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

/** Runs `listener` whenever the session got new tokens; not at login or account switch. Gives its release. */
export const onSessionRefreshed = (listener: Listener) => refreshed.listen(listener);
export const notifySessionRefreshed = () => refreshed.make();

/** Runs `listener` when a call found the session expired for good, so that the user has to sign in again. */
export const onSessionInvalid = (listener: Listener) => invalid.listen(listener);
export const notifySessionInvalid = () => invalid.make();
