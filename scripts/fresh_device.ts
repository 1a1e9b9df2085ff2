import { afterAll, beforeAll, vi } from 'vitest';
import { session } from '@/core/session/session';
import { gameCatalogue } from '@/games/game_catalogue';
import { connectivity } from '@/platform/connectivity';
import { lifecycle } from '@/platform/lifecycle';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';

/*
 * The files of one worker share their modules, for loading them is most of what a test costs. So each begins
 * where nobody has signed in: an empty device that is online, no session, no open page, no toast, and no games,
 * whose ids are others in each sandbox.
 */
beforeAll(async () => {
  await session.discardSession();
  for (const layer of stack.layers) stack.remove(layer);
  toasts.current = undefined;
  gameCatalogue.games = undefined;
  lifecycle.state = 'resumed';
  connectivity.kinds = ['other'];
  localStorage.clear();
  await emptyDatabases();
});

afterAll(async () => {
  vi.useRealTimers();
  // A page that a test opened may still be loading its code, which the next file needs whole.
  await vi.dynamicImportSettled();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
}, 60_000);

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
