import { afterAll, vi } from 'vitest';
import { pages } from '@/app/navigation/pages';
import { networkMonitor } from '@/core/network';
import { session } from '@/core/session/session';
import { syncClock } from '@/core/values/backend_time';
import { gameCatalogue } from '@/games/game_catalogue';
import { connectivity } from '@/platform/connectivity';
import { lifecycle } from '@/platform/lifecycle';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { closeLeftOpen } from './left_open';

const { fetch } = globalThis;

const refuse = () => {
  throw new Error(
    'A test that replaces modules would replace them for later files too: name it *.apart.test.ts',
  );
};
Object.assign(vi, { mock: refuse, resetModules: refuse });

// Tests without a DOM only check which page has opened. Loading the views would take most of their time.
if (!globalThis.document) {
  for (const page of Object.values(pages)) Object.assign(page, { load: () => () => null });
}

/*
 * Test files of one worker share their modules, since loading them takes most of the time. So after each file
 * everything is reset: session, device storage, network state, open pages, toasts, timers, listeners and
 * connections. The games are reset too, because each sandbox has different ids for them.
 */
afterAll(async () => {
  vi.useRealTimers();
  // A page opened by a test may still be loading its code. Interrupting that would break the next file.
  await vi.dynamicImportSettled();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  globalThis.fetch = fetch;
  globalThis.nativeShell = undefined;

  await session.discardSession();
  closeLeftOpen();
  for (const layer of stack.layers) stack.remove(layer);
  toasts.current = undefined;
  toasts.hide();
  gameCatalogue.games = undefined;
  lifecycle.state = 'resumed';
  connectivity.kinds = ['other'];
  networkMonitor.availability = 'online';
  syncClock(new Date().toISOString());
  localStorage.clear();
  await emptyDatabases();
});

async function emptyDatabases() {
  for (const { name } of await indexedDB.databases()) {
    const database = await new Promise<IDBDatabase>((resolve, reject) => {
      const opening = indexedDB.open(name!);
      opening.onsuccess = () => resolve(opening.result);
      opening.onerror = () => reject(opening.error);
    });
    const stores = [...database.objectStoreNames];
    if (stores.length) {
      const transaction = database.transaction(stores, 'readwrite');
      for (const store of stores) transaction.objectStore(store).clear();
      await new Promise((resolve) => {
        transaction.oncomplete = resolve;
      });
    }
    database.close();
  }
}
