import type { DeviceCopy } from '../storage/device_copy';
import { BackgroundRetries } from '../values/background_retries';
import { loadUnchanged, SerialQueue } from '../values/tasks';
import { onSessionCleared } from './session_events';

/** The error of requests that were in flight when the session ended. */
export const sessionChanged = () => new DOMException('账号已切换，已取消旧账号请求', 'AbortError');

/** Also recognises the error inside the `ApiError` of `callApi`. */
export const isSessionChange = (error: unknown) =>
  [error, (error as Error | undefined)?.cause].some(
    (failure) => failure instanceof DOMException && failure.name === 'AbortError',
  );

/**
 * Shared behaviour of services with data of the signed-in user, as `ScreenScope` is for screens: deduplicates
 * requests, drops answers of an ended session, and empties the service when the session ends.
 *
 *     class FanCount {
 *       total = 0;
 *       private readonly scope = new SessionScope(() => { this.total = 0; });
 *       load() {
 *         return this.scope.load('total', fetchFanCount, (total) => { this.total = total; });
 *       }
 *     }
 */
export class SessionScope {
  /** Replaced whenever requests in flight no longer count, such as at the end of a session. */
  private era = {};
  private readonly running = new Map<string, Promise<unknown>>();
  private readonly waiting = new Map<string, Promise<unknown>>();
  private readonly answers = new Map<string, { answer: unknown; at: number }>();
  private readonly known = new Set<string>();
  private readonly copiesShown = new Set<string>();
  private readonly changes = new SerialQueue();
  private changesMade = 0;
  private changesPending = 0;
  private readonly retries = new BackgroundRetries();

  constructor(empty: () => unknown = () => {}) {
    onSessionCleared(() => {
      this.cancel();
      this.answers.clear();
      this.known.clear();
      this.copiesShown.clear();
      return empty();
    });
  }

  /**
   * Loads data and applies it. Calls made meanwhile share the request. The copy on the device is applied first, and
   * is returned if the request fails. Failed requests are retried, unless `apply` is missing.
   */
  load<T>(key: string, ask: () => Promise<T>, apply?: (answer: T) => void, copy?: DeviceCopy<T>): Promise<T> {
    return this.share(this.running, key, async () => {
      const stored = this.showStored(key, apply, copy);
      return this.ask(key, ask, apply, copy).catch((error) => {
        if (stored === undefined || isSessionChange(error)) throw error;
        return stored;
      });
    });
  }

  /** Like `load`, but always sends a new request, and fails if that fails: after a change or a pull to refresh. */
  reload<T>(
    key: string,
    ask: () => Promise<T>,
    apply?: (answer: T) => void,
    copy?: DeviceCopy<T>,
  ): Promise<T> {
    const start = () =>
      this.share(this.running, key, () => {
        this.showStored(key, apply, copy);
        return this.ask(key, ask, apply, copy);
      });
    const before = this.running.get(key);
    if (!before) return start();
    return this.share(this.waiting, key, async () => {
      await this.within(before.catch(() => undefined));
      // Calls from now on need a newer answer than this one.
      this.waiting.delete(key);
      return start();
    });
  }

  isBusy(key: string) {
    return this.running.has(key) || this.waiting.has(key);
  }

  /** Returns the last answer while it is younger than `maxAge` milliseconds. */
  recent<T>(key: string, maxAge: number, ask: () => Promise<T>): Promise<T> {
    const last = this.answers.get(key);
    if (last && performance.now() - last.at < maxAge) return Promise.resolve(last.answer as T);
    return this.load(key, ask, (answer) => this.answers.set(key, { answer, at: performance.now() }));
  }

  /** Awaits the work. Throws if the session has ended meanwhile. */
  async within<T>(work: Promise<T>): Promise<T> {
    const { era } = this;
    const outcome = await work.then(
      (value) => () => value,
      (error) => () => {
        throw error;
      },
    );
    if (era !== this.era) throw sessionChanged();
    return outcome();
  }

  /** Whether a change is in flight or waiting for its turn. Until it ends, the shown values can be stale. */
  get isChanging() {
    return this.changesPending > 0;
  }

  /** Runs changes one after another. Loads in flight are repeated, because their answers have the old value. */
  inTurn<T>(change: () => Promise<T>): Promise<T> {
    const { era } = this;
    this.changesPending++;
    return this.within(
      this.changes.run(() => {
        if (era !== this.era) throw sessionChanged();
        this.changesMade++;
        return change().finally(() => {
          this.changesMade++;
        });
      }),
    ).finally(() => {
      this.changesPending--;
    });
  }

  /** Drops all requests in flight, for instance when a change makes them stale. */
  cancel() {
    this.era = {};
    this.running.clear();
    this.waiting.clear();
    this.retries.clear();
  }

  /** Applies the copy on the device once, before the first answer. A second time it could undo a change. */
  private showStored<T>(key: string, apply?: (answer: T) => void, copy?: DeviceCopy<T>): T | undefined {
    const stored = this.known.has(key) ? undefined : copy?.read();
    if (stored !== undefined && !this.copiesShown.has(key)) apply?.(stored);
    this.copiesShown.add(key);
    return stored;
  }

  private async ask<T>(
    key: string,
    ask: () => Promise<T>,
    apply?: (answer: T) => void,
    copy?: DeviceCopy<T>,
  ): Promise<T> {
    try {
      const answer = await loadUnchanged(
        () => this.within(ask()),
        () => this.changesMade,
        () => apply !== undefined,
      );
      apply?.(answer);
      this.known.add(key);
      copy?.keep(answer);
      this.retries.cancel(key);
      return answer;
    } catch (error) {
      const again = () =>
        this.share(this.running, key, () => this.ask(key, ask, apply, copy)).catch(() => undefined);
      if (apply && !isSessionChange(error)) this.retries.schedule(key, again);
      throw error;
    }
  }

  private share<T>(tasks: Map<string, Promise<unknown>>, key: string, task: () => Promise<T>): Promise<T> {
    const shared = tasks.get(key);
    if (shared) return shared as Promise<T>;
    const started = task().finally(() => {
      if (tasks.get(key) === started) tasks.delete(key);
    });
    tasks.set(key, started);
    return started;
  }
}
