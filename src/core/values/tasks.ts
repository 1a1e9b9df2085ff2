/** Runs tasks one after another, in the order they came. A failed one does not hold up the next. */
export class SerialQueue {
  private last: Promise<unknown> = Promise.resolve();

  run<T>(task: () => T | Promise<T>): Promise<T> {
    const result = this.last.then(task);
    this.last = result.catch(() => undefined);
    return result;
  }
}

/** Runs at most so many tasks at once, in the order they came. */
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

/** Makes a task that runs once at a time: who calls it while it runs gets the running one's result. */
export function singleFlight<T>(task: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | undefined;
  return () => {
    running ??= task().finally(() => {
      running = undefined;
    });
    return running;
  };
}

/** For what must come in the end, though the network may be gone just now. */
export async function untilItSucceeds<T>(task: () => Promise<T>, pauseMs = 3000): Promise<T> {
  try {
    return await task();
  } catch {
    await new Promise((resolve) => setTimeout(resolve, pauseMs));
    return untilItSucceeds(task, pauseMs);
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

/** Fails with the browser's own "TimeoutError" when the promise takes longer. The work itself goes on. */
export function withTimeout<T>(promise: Promise<T>, milliseconds: number): Promise<T> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(new DOMException(`No answer within ${milliseconds} ms`, 'TimeoutError'));
    const timer = setTimeout(fail, milliseconds);
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

export const isTimeout = (error: unknown) => error instanceof DOMException && error.name === 'TimeoutError';

/** Makes a task that runs once things have been quiet for so long, however often it was called before. */
export function debounced(milliseconds: number, task: () => unknown): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return () => {
    clearTimeout(timer);
    timer = setTimeout(task, milliseconds);
  };
}
