import { BackgroundRetries } from '../values/background_retries';

/** Fetches each id once, for instance for the people in the viewport. Failed requests are retried. */
export class FetchOnce {
  private readonly asked = new Set<string>();
  private readonly missing = new Set<string>();
  private readonly retries = new BackgroundRetries();

  constructor(private readonly ask: (ids: readonly string[]) => Promise<unknown>) {}

  /** Never throws. Ids that were requested before are skipped. */
  request = async (ids: readonly string[]): Promise<void> => {
    const fresh = [...new Set(ids)].filter((id) => id && !this.asked.has(id));
    if (!fresh.length) return;
    for (const id of fresh) this.asked.add(id);
    try {
      await this.ask(fresh);
      for (const id of fresh) this.missing.delete(id);
      if (!this.missing.size) this.retries.cancel(this);
    } catch {
      for (const id of fresh) {
        // False if `clear` was called meanwhile.
        if (this.asked.delete(id)) this.missing.add(id);
      }
      if (this.missing.size) this.retries.schedule(this, () => this.request([...this.missing]));
    }
  };

  /** Lets the next request fetch them again. */
  forget = (ids: readonly string[]) => {
    for (const id of ids) this.asked.delete(id);
  };

  clear = () => {
    this.asked.clear();
    this.missing.clear();
    this.retries.clear();
  };
}
