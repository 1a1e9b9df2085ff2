import { accountCopy } from '@/core/storage/device_copy';
import { readTexts } from '@/core/values/list_readers';
import type { SearchScope } from './search_scopes';

const MAX_TERMS = 10;

const copyOf = (scope: SearchScope) =>
  accountCopy(`search_history_${scope}`, (stored) => readTexts(stored).slice(0, MAX_TERMS));

/** The user's search terms per scope, newest first. Each change returns the new list. */
export const searchHistory = {
  load: (scope: SearchScope): readonly string[] => copyOf(scope).read() ?? [],

  /** Replaces an older term that differs only in case. */
  add(scope: SearchScope, text: string): readonly string[] {
    const term = text.trim();
    const known = this.load(scope);
    if (!term) return known;
    const others = known.filter((one) => one.toLowerCase() !== term.toLowerCase());
    return keep(scope, [term, ...others].slice(0, MAX_TERMS));
  },

  remove(scope: SearchScope, term: string): readonly string[] {
    return keep(
      scope,
      this.load(scope).filter((one) => one !== term),
    );
  },

  clear: (scope: SearchScope) => keep(scope, []),
};

function keep(scope: SearchScope, terms: readonly string[]) {
  copyOf(scope).keep([...terms]);
  return terms;
}
