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

// Node 20 has no locks. Here each name has a queue, which a request leaves when its signal aborts.
const queues = new Map<string, Promise<unknown>>();
type Task = () => unknown;
const request = (name: string, options: { signal?: AbortSignal } | Task, task = options as Task) => {
  const { signal } = options as { signal?: AbortSignal };
  const turn = queues.get(name) ?? Promise.resolve();
  const aborted = new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));
  const result = Promise.race([turn, aborted]).then(task);
  queues.set(name, Promise.allSettled([turn, result]));
  return result;
};
globalThis.navigator ??= {} as Navigator;
if (!navigator.locks) Object.defineProperty(navigator, 'locks', { value: { request } });
