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
      // A newer page in another tab may need the database for itself.
      database.onversionchange = () => {
        database.close();
        connection = undefined;
      };
      // The browser may take the connection away; the next transaction then opens a new one.
      database.onclose = () => {
        connection = undefined;
      };
      resolve(database);
    };
  });
}

/** What a request inside a transaction answers. */
export function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/**
 * Runs `work` in one transaction and gives its result once everything is stored. `work` may await
 * nothing but answers of its own requests, or the browser ends the transaction under it.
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
  const [result] = await Promise.all([work(...names.map((name) => transaction.objectStore(name))), stored]);
  return result;
}
