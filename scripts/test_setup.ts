import 'fake-indexeddb/auto';
import { configure } from 'mobx';
import { WebSocket } from 'ws';
import './patient_waits';

configure({ enforceActions: 'never' });

// Node has no localStorage. The app only uses these methods.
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

// Browsers deliver one message per task. Without this option, Node could deliver two at once.
globalThis.WebSocket ??= class extends WebSocket {
  constructor(url: string) {
    super(url, { allowSynchronousEvents: false });
  }
} as unknown as typeof globalThis.WebSocket;

// Node 20 has no locks. Here each name has a queue.
const queues = new Map<string, Promise<unknown>>();
const request = (name: string, task: () => unknown) => {
  const result = (queues.get(name) ?? Promise.resolve()).then(task);
  queues.set(
    name,
    result.catch(() => undefined),
  );
  return result;
};
globalThis.navigator ??= {} as Navigator;
if (!navigator.locks) Object.defineProperty(navigator, 'locks', { value: { request } });
