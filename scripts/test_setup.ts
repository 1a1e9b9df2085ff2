import 'fake-indexeddb/auto';
import { configure } from 'mobx';

configure({ enforceActions: 'never' });

// Node has no localStorage; the app's storage module only needs these four calls.
if (!globalThis.localStorage) {
  const entries = new Map<string, string>();
  globalThis.localStorage = {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, value: string) => void entries.set(key, String(value)),
    removeItem: (key: string) => void entries.delete(key),
    clear: () => entries.clear(),
    key: (index: number) => [...entries.keys()][index] ?? null,
    get length() {
      return entries.size;
    },
  };
}
