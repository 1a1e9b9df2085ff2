type Listener = () => unknown;

const clearedListeners = new Set<Listener>();

/** Runs `listener` whenever the session ends: log-out, expiry, account switch. Gives its release. */
export function onSessionCleared(listener: Listener): () => void {
  clearedListeners.add(listener);
  return () => clearedListeners.delete(listener);
}

/** Runs the listeners one after another; one that fails does not keep the others from running. */
export async function notifySessionCleared(): Promise<void> {
  for (const listener of [...clearedListeners]) {
    try {
      await listener();
    } catch (error) {
      console.warn('A session-cleared listener failed', error);
    }
  }
}
