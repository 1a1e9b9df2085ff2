type Listener = () => unknown;

class Announcement {
  private readonly listeners = new Set<Listener>();

  listen(listener: Listener): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** Runs the listeners one after another; one that fails does not keep the others from running. */
  async make(): Promise<void> {
    for (const listener of [...this.listeners]) {
      try {
        await listener();
      } catch (error) {
        console.warn('A session listener failed', error);
      }
    }
  }
}

const cleared = new Announcement();
const refreshed = new Announcement();
const invalid = new Announcement();

/**
 * Runs `listener` whenever the session ends: log-out, expiry, account switch. The old tokens are still
 * there when the user ended it himself, and gone when it expired. Gives its release.
 */
export const onSessionCleared = (listener: Listener) => cleared.listen(listener);
export const notifySessionCleared = () => cleared.make();

/** Runs `listener` whenever the session got new tokens; not at login or account switch. Gives its release. */
export const onSessionRefreshed = (listener: Listener) => refreshed.listen(listener);
export const notifySessionRefreshed = () => refreshed.make();

/** Runs `listener` when a call found the session expired for good, so that the user has to sign in again. */
export const onSessionInvalid = (listener: Listener) => invalid.listen(listener);
export const notifySessionInvalid = () => invalid.make();
