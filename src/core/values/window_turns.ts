interface Turn {
  hasStarted: Promise<void>;
  end: () => void;
  taskCount: number;
}

/**
 * Lets the windows of the app take turns at something that they share, such as a stored record. Tasks of the same window
 * may overlap.
 */
export class WindowTurns {
  /** The turns that this window has or waits for. */
  private readonly turns = new Map<string, Turn>();

  /** Runs a task when no other window runs one of this name, but waits no longer than `patienceMs`. */
  async run<T>(name: string, patienceMs: number, task: () => Promise<T>): Promise<T> {
    const turn = this.turns.get(name) ?? requestTurn(name, patienceMs);
    this.turns.set(name, turn);
    turn.taskCount++;
    try {
      await turn.hasStarted;
      return await task();
    } finally {
      if (!--turn.taskCount) {
        this.turns.delete(name);
        turn.end();
      }
    }
  }
}

function requestTurn(name: string, patienceMs: number): Turn {
  let end = () => {};
  const hasEnded = new Promise<void>((resolve) => {
    end = resolve;
  });
  const hasStarted = new Promise<void>((start) => {
    const hold = () => {
      start();
      return hasEnded;
    };
    // A suspended window in the background may never release its lock.
    const signal = AbortSignal.timeout(patienceMs);
    navigator.locks.request(name, { signal }, hold).catch(() => start());
  });
  return { hasStarted, end, taskCount: 0 };
}
