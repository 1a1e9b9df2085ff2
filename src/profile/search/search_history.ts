import { accountCopy } from '@/core/storage/device_copy';
import { readTexts } from '@/core/values/list_readers';
import type { SearchScope } from './search_scopes';

const MOST = 10;

const copyOf = (scope: SearchScope) =>
  accountCopy(`search_history_${scope}`, (stored) => readTexts(stored).slice(0, MOST));

/** What the signed-in user searched for in one scope, newest first. Each change gives the new list. */
export const searchHistory = {
  load: (scope: SearchScope): readonly string[] => copyOf(scope).read() ?? [],

  /** One that differs in its capitals alone takes the place of the older one. */
  add(scope: SearchScope, text: string): readonly string[] {
    const term = text.trim();
    const known = this.load(scope);
    if (!term) return known;
    const others = known.filter((one) => one.toLowerCase() !== term.toLowerCase());
    return keep(scope, [term, ...others].slice(0, MOST));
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
