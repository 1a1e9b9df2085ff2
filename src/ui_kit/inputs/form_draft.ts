import { makeAutoObservable } from 'mobx';
import { copyOfActiveAccount, type DeviceCopy } from '@/core/storage/device_copy';
import { objectOf } from '@/core/values/readers';

/** What was changed, and what had stood in its place. */
interface Changes<Values> {
  from: Partial<Values>;
  to: Partial<Values>;
}

const LIFETIME = 30 * 24 * 3_600_000;

/** The addresses of stored files are signed anew each time, and say nothing about a change. */
const textOfValue = (value: unknown) =>
  JSON.stringify(value, (name, part) => (/url$/i.test(name) ? undefined : part));

const isSame = (one: unknown, other: unknown) => textOfValue(one) === textOfValue(other);

const pick = <Values extends object>(values: Values, names: readonly (keyof Values)[]) =>
  Object.fromEntries(names.map((name) => [name, values[name]])) as Partial<Values>;

/**
 * What somebody fills in. Only what he has changed stays on the device, until it is sent or he throws it away: all
 * else follows what is saved. The values are JSON, and each keeps its type.
 */
export class FormDraft<Values extends object> {
  values: Values;
  /** Something from an earlier visit stands in the form, which has to say so. */
  isRestored = false;
  /** What was changed then has become another one elsewhere since. */
  isOutdated = false;
  private readonly copy: DeviceCopy<Changes<Values> | undefined>;

  /** The key names the form and what it is about, such as "review_17". */
  constructor(
    key: string,
    /** What the form begins with: what is saved, or nothing. */
    private start: Values,
  ) {
    const read = (stored: unknown) => {
      const { from, to } = objectOf(stored);
      return { from: objectOf(from), to: objectOf(to) } as Changes<Values>;
    };
    this.copy = copyOfActiveAccount(`draft_${key.replaceAll('.', '_')}`, read, LIFETIME);
    this.values = start;
    this.restore();
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get isChanged() {
    return this.changed(this.values).length > 0;
  }

  change(news: Partial<Values>) {
    this.values = { ...this.values, ...news };
    const names = this.changed(this.values);
    this.copy.keep(
      names.length ? { from: pick(this.start, names), to: pick(this.values, names) } : undefined,
    );
  }

  /** What is saved has become another one while the form stood open: only what was changed in it stays. */
  follow(start: Values) {
    const names = this.changed(this.values);
    const own = pick(this.values, names);
    this.isOutdated ||= names.some((name) => !isSame(this.start[name], start[name]));
    this.start = this.values = start;
    this.change(own);
    this.isRestored = this.isChanged && (this.isRestored || this.isOutdated);
  }

  /** It was sent. What stands in the form may stay until the page has gone. */
  forget() {
    this.copy.keep(undefined);
    this.isRestored = false;
  }

  /** Begins again. */
  reset() {
    this.forget();
    this.values = this.start;
  }

  private restore() {
    const { from, to }: Changes<Values> = this.copy.read() ?? { from: {}, to: {} };
    const names = this.changed({ ...this.start, ...to }).filter(
      (name) => typeof to[name] === typeof this.start[name],
    );
    for (const name of names) this.values = { ...this.values, [name]: to[name] };
    this.isRestored = names.length > 0;
    this.isOutdated = names.some((name) => !isSame(from[name], this.start[name]));
  }

  private changed(values: Values) {
    const names = Object.keys(this.start) as (keyof Values)[];
    return names.filter((name) => !isSame(values[name], this.start[name]));
  }
}
