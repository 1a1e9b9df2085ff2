import { makeAutoObservable } from 'mobx';
import { activeAccountId } from '@/core/session/active_account';
import { onSessionCleared } from '@/core/session/session_events';
import { isSessionChange } from '@/core/session/session_scope';
import { copyOfActiveAccount, type DeviceCopy } from '@/core/storage/device_copy';
import { isJsonObject, objectOf } from '@/core/values/readers';
import { isSameContent } from '@/core/values/same_content';
import { dropFiles } from '../files/kept_files';
import { showErrorToast, showSuccessToast } from '../overlays/toasts';
import type { ScreenScope } from '../screen_model';

/** The changed values in `to`, and the saved ones that they replace in `from`. */
interface Changes<Values> {
  from: Partial<Values>;
  to: Partial<Values>;
}

interface SendOptions<T> {
  /** The toast after a success. */
  done?: string | ((result: T) => string);
  /** A page that closes after a success. It keeps showing what was sent until then. */
  closing?: ScreenScope;
}

const LIFETIME = 30 * 24 * 3_600_000;

const pick = <Values extends object>(values: Values, names: readonly (keyof Values)[]) =>
  Object.fromEntries(names.map((name) => [name, values[name]])) as Partial<Values>;

/**
 * A picture, video or document. `ossId` is its id in the backend, and `localId` its id on this device until
 * it is uploaded.
 */
interface DraftFile {
  ossId?: string;
  localId?: string;
}

const isFileList = (value: unknown): value is readonly DraftFile[] =>
  Array.isArray(value) && value.every((file) => isJsonObject(file) && ('ossId' in file || 'localId' in file));

const without = (files: readonly DraftFile[], others: readonly DraftFile[]) =>
  files.filter((file) => !others.some((other) => isSameContent(file, other)));

/** Texts and files, as opposed to choices. */
const isContent = (value: unknown) => typeof value === 'string' || isFileList(value);

function leftOf<Value>(written: Value, sent: Value, saved: Value): Value {
  if (isSameContent(written, sent)) return saved;
  if (isFileList(written) && isFileList(sent)) return without(written, sent) as Value;
  const goesOn = typeof written === 'string' && typeof sent === 'string' && written.startsWith(sent);
  return goesOn ? (written.slice(sent.length) as Value) : written;
}

/** The ids of files that have not been uploaded. */
const localIdsIn = (values: object): string[] =>
  Object.values(values)
    .filter(isFileList)
    .flat()
    .flatMap(({ localId }) => localId ?? []);

/**
 * The draft of a form. It belongs to the account, not to the page: the device stores it until it is sent or
 * discarded, and all open pages with the same form share it. Only changed values are stored; the others
 * follow the saved state. The values must be JSON.
 */
export class FormDraft<Values extends object> {
  values: Values;
  /** The form contains changes from an earlier visit. */
  isRestored = false;
  /** A value changed by the user was also changed elsewhere. */
  isOutdated = false;
  /** Being submitted, possibly by a page that has closed since. */
  isSending = false;
  private readonly copy: DeviceCopy<Changes<Values> | undefined>;

  constructor(
    key: string,
    public saved: Values,
  ) {
    const read = (stored: unknown) => {
      const { from, to } = objectOf(stored);
      return { from: objectOf(from), to: objectOf(to) } as Changes<Values>;
    };
    this.copy = copyOfActiveAccount(`draft_${key.replaceAll('.', '_')}`, read, LIFETIME);
    this.values = saved;
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    this.restore();
  }

  get isChanged() {
    return this.changedNames.length > 0;
  }

  change(news: Partial<Values>) {
    this.write({ ...this.values, ...news });
    this.keep();
  }

  /** Takes over a newer saved state. The user's changes stay, and lists of files are merged. */
  follow(saved: Values) {
    this.merge(saved);
    this.keep();
  }

  /**
   * Discards all changes. A page in `closing` keeps showing them until it has closed. If the user goes on changing
   * them there, they are a new draft, which stays.
   */
  reset(closing?: ScreenScope) {
    if (!closing) return this.clear();
    this.copy.keep(undefined);
    const { changes } = this;
    // The end of an upload is no change by the user.
    dropFiles(localIdsIn(changes));
    closing.onClose(() => isSameContent(this.changes, changes) && this.clear());
  }

  /**
   * Submits the form and reports the outcome, even if the page closes. On success, removes what was sent from
   * the draft; later changes stay. Undefined after a failure or if it is already being submitted.
   */
  send<T>(post: () => Promise<T>, options?: SendOptions<T>) {
    return this.submit(post, this.remove, options);
  }

  /** Like `send`, for a form that edits a record: what was sent becomes the saved state. */
  save<T>(write: () => Promise<T>, options?: SendOptions<T>) {
    return this.submit(write, this.markSaved, options);
  }

  private async submit<T>(
    post: () => Promise<T>,
    settle: (sent: Partial<Values>) => void,
    { done, closing }: SendOptions<T> = {},
  ): Promise<{ result: T } | undefined> {
    if (this.isSending) return undefined;
    this.isSending = true;
    const sent = this.changes;
    const end = () => {
      settle(sent);
      this.isRestored = this.isOutdated = this.isSending = false;
    };
    try {
      const result = await post();
      if (done) showSuccessToast(typeof done === 'string' ? done : done(result));
      this.copy.keep(undefined);
      if (closing) closing.onClose(end);
      else end();
      return { result };
    } catch (error) {
      this.isSending = false;
      if (!isSessionChange(error)) showErrorToast(error);
      return undefined;
    }
  }

  private clear() {
    this.write(this.saved);
    this.isRestored = this.isOutdated = false;
    this.keep();
  }

  private markSaved(sent: Partial<Values>) {
    this.follow({ ...this.saved, ...sent });
  }

  private remove(sent: Partial<Values>) {
    const left = { ...this.values };
    const names = Object.keys(sent) as (keyof Values)[];
    const content = names.filter((name) => isContent(left[name]));
    for (const name of content) left[name] = leftOf(left[name], sent[name]!, this.saved[name]);
    // If the user has written more text meanwhile, the choices stay, since they apply to it too.
    const hasMore = content.some((name) => left[name] !== this.saved[name]);
    for (const name of names) {
      if (!hasMore && isSameContent(left[name], sent[name])) left[name] = this.saved[name];
    }
    this.change(left);
  }

  private restore() {
    const { from, to }: Changes<Values> = this.copy.read() ?? { from: {}, to: {} };
    const { saved } = this;
    const names = (Object.keys(saved) as (keyof Values)[]).filter(
      (name) => typeof to[name] === typeof saved[name],
    );
    this.values = { ...saved, ...pick(to as Values, names) };
    this.saved = { ...saved, ...pick(from as Values, names) };
    this.merge(saved);
    this.isRestored = this.isChanged;
  }

  private merge(saved: Values) {
    const values = { ...saved };
    let isOutdated = false;
    for (const name of this.changedNames) {
      const [before, own, now] = [this.saved[name], this.values[name], saved[name]];
      if (isFileList(before) && isFileList(own) && isFileList(now)) {
        const removed = without(before, now);
        const added = without(now, [...before, ...own]);
        values[name] = [...without(own, removed), ...added] as typeof own;
      } else {
        values[name] = own;
        isOutdated ||= !isSameContent(before, now) && !isSameContent(own, now);
      }
    }
    this.write(values);
    this.saved = saved;
    this.isOutdated = this.isChanged && (this.isOutdated || isOutdated);
    this.isRestored = this.isChanged && (this.isRestored || isOutdated);
  }

  private get changedNames() {
    const names = Object.keys(this.saved) as (keyof Values)[];
    return names.filter((name) => !isSameContent(this.values[name], this.saved[name]));
  }

  private get changes(): Partial<Values> {
    return pick(this.values, this.changedNames);
  }

  /** Also deletes stored files that are no longer in the draft. */
  private write(values: Values) {
    const left = localIdsIn(values);
    dropFiles(localIdsIn(this.values).filter((id) => !left.includes(id)));
    this.values = values;
  }

  private keep() {
    const names = this.changedNames;
    if (names.length) changedDrafts.add(this);
    else changedDrafts.delete(this);
    this.copy.keep(names.length ? { from: pick(this.saved, names), to: this.changes } : undefined);
  }
}

/** Unchanged drafts are kept as long as a page shows them, changed ones until the session ends. */
const drafts = new Map<string, WeakRef<object>>();
const changedDrafts = new Set<object>();
onSessionCleared(() => {
  drafts.clear();
  changedDrafts.clear();
});

/**
 * Returns the draft of a form. The key identifies the form and its subject, such as "review_17"; `saved`
 * contains the values of an untouched form.
 */
export function openDraft<Values extends object>(key: string, saved: Values): FormDraft<Values> {
  const place = `${activeAccountId()} ${key}`;
  const known = drafts.get(place)?.deref() as FormDraft<Values> | undefined;
  if (!known) {
    const draft = new FormDraft(key, saved);
    drafts.set(place, new WeakRef(draft));
    return draft;
  }
  known.follow(saved);
  known.isRestored = known.isChanged;
  return known;
}
