import { SecondTries } from '../values/second_tries';

/**
 * For what is known of many, such as the people or messages in sight: each is asked for once, and again by itself
 * when the answer did not come.
 */
export class AskedOnce {
  private readonly asked = new Set<string>();
  private readonly missing = new Set<string>();
  private readonly secondTries = new SecondTries();

  constructor(private readonly ask: (ids: readonly string[]) => Promise<unknown>) {}

  /** Never fails. Who is known or asked for costs nothing. */
  request = async (ids: readonly string[]): Promise<void> => {
    const fresh = [...new Set(ids)].filter((id) => id && !this.asked.has(id));
    if (!fresh.length) return;
    for (const id of fresh) this.asked.add(id);
    try {
      await this.ask(fresh);
      for (const id of fresh) this.missing.delete(id);
      if (!this.missing.size) this.secondTries.forget(this);
    } catch {
      for (const id of fresh) {
        // Cleared meanwhile, nobody wants it any more.
        if (this.asked.delete(id)) this.missing.add(id);
      }
      if (this.missing.size) this.secondTries.note(this, () => this.request([...this.missing]));
    }
  };

  /** From now on they count as new. */
  forget = (ids: readonly string[]) => {
    for (const id of ids) this.asked.delete(id);
  };

  clear = () => {
    this.asked.clear();
    this.missing.clear();
    this.secondTries.clear();
  };
}
