/** Runs tasks one after another in the order they were added. A failed task does not stop the queue. */
export class SerialQueue {
  private last: Promise<unknown> = Promise.resolve();

  run<T>(task: () => T | Promise<T>): Promise<T> {
    const result = this.last.then(task);
    this.last = result.catch(() => undefined);
    return result;
  }
}

/** Runs a limited number of tasks at once, in the order they were added. */
export class TaskPool {
  private readonly waiting: (() => void)[] = [];
  constructor(private free: number) {}

  async run<T>(task: () => Promise<T>): Promise<T> {
    if (this.free) this.free--;
    else await new Promise<void>((start) => this.waiting.push(start));
    try {
      return await task();
    } finally {
      const start = this.waiting.shift();
      if (start) start();
      else this.free++;
    }
  }
}

/** Wraps a task so that calls made while it runs share its result. */
export function singleFlight<T>(task: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | undefined;
  return () => {
    running ??= task().finally(() => {
      running = undefined;
    });
    return running;
  };
}

/** Retries a task until it succeeds. */
export async function retryUntilSuccess<T>(task: () => Promise<T>, pauseMs = 3000): Promise<T> {
  try {
    return await task();
  } catch {
    await new Promise((resolve) => setTimeout(resolve, pauseMs));
    return retryUntilSuccess(task, pauseMs);
  }
}

/** Repeats a request while changes are made before its answer comes, since the answer may not contain them. */
export async function loadUnchanged<T>(
  load: () => Promise<T>,
  countChanges: () => number,
  isWanted = () => true,
): Promise<T> {
  const before = countChanges();
  const result = await load();
  return before === countChanges() || !isWanted() ? result : loadUnchanged(load, countChanges, isWanted);
}

/** Throws a DOMException "TimeoutError" if the promise takes longer. The work itself continues. */
export function withTimeout<T>(promise: Promise<T>, milliseconds: number): Promise<T> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(new DOMException(`No answer within ${milliseconds} ms`, 'TimeoutError'));
    const timer = setTimeout(fail, milliseconds);
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

export const isTimeout = (error: unknown) => error instanceof DOMException && error.name === 'TimeoutError';

/** Returns a function that runs the task once it has not been called for this long. */
export function debounced(milliseconds: number, task: () => unknown): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return () => {
    clearTimeout(timer);
    timer = setTimeout(task, milliseconds);
  };
}
