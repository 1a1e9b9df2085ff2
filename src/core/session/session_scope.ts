import type { DeviceCopy } from '../storage/device_copy';
import { SecondTries } from '../values/second_tries';
import { loadUnchanged, SerialQueue } from '../values/tasks';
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
  private readonly copiesShown = new Set<string>();
  private readonly changes = new SerialQueue();
  private changesMade = 0;
  private readonly secondTries = new SecondTries();

  constructor(empty: () => unknown) {
    onSessionCleared(() => {
      this.overtake();
      this.answers.clear();
      this.known.clear();
      this.copiesShown.clear();
      return empty();
    });
  }

  /**
   * Asks for something and applies it; who asks while that runs shares the answer. With a copy, what the device
   * knows is applied first, and only a failure without one is a failure. What failed is asked again by itself.
   * Without `apply` the work does all there is to do, and is not repeated.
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

  /**
   * For after a change, and for who pulls to refresh: never satisfied with an answer that was asked for before,
   * nor with the copy of the device.
   */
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
      // From here on it asks: whoever comes now wants a newer answer.
      this.waiting.delete(key);
      return start();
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

  /**
   * Runs changes one after another. One that still waits when the session ends is never made, and no answer that
   * was asked for before a change undoes it.
   */
  inTurn<T>(change: () => Promise<T>): Promise<T> {
    const { era } = this;
    return this.within(
      this.changes.run(() => {
        if (era !== this.era) throw sessionChanged();
        // What is awaited now would put the old value back until the change is through.
        this.changesMade++;
        return change().finally(() => {
          this.changesMade++;
        });
      }),
    );
  }

  /** Drops whatever is under way, as when a change makes its answer worthless. */
  overtake() {
    this.era = {};
    this.running.clear();
    this.waiting.clear();
    this.secondTries.clear();
  }

  /** Until the first answer the copy of the device stands in for it. Shown twice it might undo a change. */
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
      this.secondTries.forget(key);
      return answer;
    } catch (error) {
      const again = () =>
        this.share(this.running, key, () => this.ask(key, ask, apply, copy)).catch(() => undefined);
      if (apply && !isSessionChange(error)) this.secondTries.note(key, again);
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
