import type { DeviceCopy } from '../storage/device_copy';
import { SerialQueue } from '../values/tasks';
import { onSessionCleared } from './session_events';

/** What waited for the answer of another session fails with this. */
export const sessionChanged = () => new DOMException('账号已切换，已取消旧账号请求', 'AbortError');

export const isSessionChange = (error: unknown) =>
  error instanceof DOMException && error.name === 'AbortError';

/**
 * The habits of every service that holds something of the signed-in user, as `ScreenScope` has those of
 * screens: one request at a time, nothing from another session, empty when the session ends.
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
  /** Another one after each session, and whenever what is under way no longer counts. */
  private era = {};
  private readonly running = new Map<string, Promise<unknown>>();
  private readonly waiting = new Map<string, Promise<unknown>>();
  private readonly answers = new Map<string, { answer: unknown; at: number }>();
  private readonly known = new Set<string>();
  private readonly changes = new SerialQueue();

  constructor(empty: () => unknown) {
    onSessionCleared(() => {
      this.overtake();
      this.answers.clear();
      this.known.clear();
      return empty();
    });
  }

  /**
   * Asks for something and applies it, unless `ask` does all there is to do; who asks while that runs shares the
   * answer. With a copy, what the device knows is applied first, and only a failure without one is a failure.
   */
  load<T>(key: string, ask: () => Promise<T>, apply?: (answer: T) => void, copy?: DeviceCopy<T>): Promise<T> {
    return this.share(this.running, key, async () => {
      const stored = this.known.has(key) ? undefined : copy?.read();
      if (stored !== undefined) apply?.(stored);
      try {
        const answer = await this.within(ask());
        apply?.(answer);
        this.known.add(key);
        copy?.keep(answer);
        return answer;
      } catch (error) {
        if (stored === undefined || isSessionChange(error)) throw error;
        return stored;
      }
    });
  }

  /** For after a change: never satisfied with an answer that was asked for before it. */
  reload<T>(
    key: string,
    ask: () => Promise<T>,
    apply?: (answer: T) => void,
    copy?: DeviceCopy<T>,
  ): Promise<T> {
    const before = this.running.get(key);
    if (!before) return this.load(key, ask, apply, copy);
    return this.share(this.waiting, key, async () => {
      await this.within(before.catch(() => undefined));
      // From here on it asks: whoever comes now wants a newer answer.
      this.waiting.delete(key);
      return this.load(key, ask, apply, copy);
    });
  }

  isBusy(key: string) {
    return this.running.has(key) || this.waiting.has(key);
  }

  /** Gives the last answer while it is younger than `maxAge` milliseconds. */
  recent<T>(key: string, maxAge: number, ask: () => Promise<T>): Promise<T> {
    const last = this.answers.get(key);
    if (last && performance.now() - last.at < maxAge) return Promise.resolve(last.answer as T);
    return this.load(key, ask, (answer) => this.answers.set(key, { answer, at: performance.now() }));
  }

  /** Waits for something, and fails when the session has ended meanwhile. */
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

  /** Runs changes one after another. One that still waits when the session ends is never made. */
  inTurn<T>(change: () => Promise<T>): Promise<T> {
    const { era } = this;
    return this.within(
      this.changes.run(() => {
        if (era !== this.era) throw sessionChanged();
        return change();
      }),
    );
  }

  /** Drops whatever is under way, as when a change makes its answer worthless. */
  overtake() {
    this.era = {};
    this.running.clear();
    this.waiting.clear();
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
