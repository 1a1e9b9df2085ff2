const STORES = ['credentials', 'media_entries', 'media_files', 'chat_messages', 'chat_notes'] as const;
type StoreName = (typeof STORES)[number];

let connection: Promise<IDBDatabase> | undefined;

function connect(): Promise<IDBDatabase> {
  connection ??= open().catch((error) => {
    connection = undefined;
    throw error;
  });
  return connection;
}

function open(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open('kelvaro', 2);
    request.onupgradeneeded = () => {
      const { objectStoreNames } = request.result;
      for (const name of STORES) if (!objectStoreNames.contains(name)) request.result.createObjectStore(name);
    };
    request.onerror = () => reject(request.error);
    request.onsuccess = () => {
      const database = request.result;
      // A newer version of the app in another tab may be waiting to upgrade the database.
      database.onversionchange = () => {
        database.close();
        connection = undefined;
      };
      // The browser may close the connection. The next transaction opens a new one.
      database.onclose = () => {
        connection = undefined;
      };
      resolve(database);
    };
  });
}

/** Resolves with the result of a request inside a transaction. */
export function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/**
 * Runs `work` in one transaction and returns its result once everything is stored. `work` must place all its
 * requests at once, because the transaction is committed right after them.
 */
export async function inTransaction<T>(
  names: StoreName[],
  mode: IDBTransactionMode,
  work: (...stores: IDBObjectStore[]) => Promise<T>,
): Promise<T> {
  const transaction = (await connect()).transaction(names, mode);
  const stored = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
  const result = work(...names.map((name) => transaction.objectStore(name)));
  // Without this, Safari leaves the transaction open when it keeps a page in memory that the user has left. The open
  // transaction would block the database, and thus the next start of the app.
  transaction.commit();
  await Promise.all([result, stored]);
  return result;
}
