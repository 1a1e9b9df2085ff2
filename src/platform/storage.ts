import { AppError } from '@/core/values/errors';
import { answerOf, inTransaction } from './database';

/** The browser's own error message is in English. */
const cannotStore = (cause: unknown) => new AppError('无法保存到本机，请检查存储空间后重试', { cause });

/** Plain texts that survive a restart. A failed write throws and keeps the old text. */
export const preferences = {
  read: (key: string): string | undefined => localStorage.getItem(key) ?? undefined,
  write(key: string, text: string) {
    try {
      localStorage.setItem(key, text);
    } catch {
      preferences.makeRoom();
      try {
        localStorage.setItem(key, text);
      } catch (error) {
        throw cannotStore(error);
      }
    }
  },
  /** Deletes data that can be fetched again. Set by the cache. */
  makeRoom: () => {},
  remove: (key: string) => localStorage.removeItem(key),
  keys: (): string[] =>
    Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index) ?? ''),
};

type SealedText = { iv: Uint8Array<ArrayBuffer>; data: ArrayBuffer };

// Credentials have the prefix "value.", so that none can overwrite the key.
const KEY_NAME = 'key';
const valueName = (name: string) => `value.${name}`;

const readStored = <T>(name: string) =>
  inTransaction(['credentials'], 'readonly', (store) => answerOf<T | undefined>(store!.get(name)));

let sealingKey: Promise<CryptoKey> | undefined;

function loadSealingKey(): Promise<CryptoKey> {
  sealingKey ??= readOrMakeKey().catch((error) => {
    sealingKey = undefined;
    throw error;
  });
  return sealingKey;
}

async function readOrMakeKey(): Promise<CryptoKey> {
  const stored = await readStored<CryptoKey>(KEY_NAME);
  if (stored) return stored;
  const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  try {
    await inTransaction(['credentials'], 'readwrite', (store) => answerOf(store!.add(fresh, KEY_NAME)));
    return fresh;
  } catch (error) {
    // Another tab has stored its key meanwhile. It stays, since texts may already use it.
    const winner = await readStored<CryptoKey>(KEY_NAME);
    if (winner) return winner;
    throw error;
  }
}

/** Credentials, encrypted with a key that scripts cannot export. */
export const protectedStore = {
  async read(name: string): Promise<string | undefined> {
    const sealed = await readStored<SealedText>(valueName(name));
    if (!sealed) return undefined;
    const key = await loadSealingKey();
    try {
      const data = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: sealed.iv }, key, sealed.data);
      return new TextDecoder().decode(data);
    } catch {
      // Encrypted with a lost key. The user has to sign in again.
      return undefined;
    }
  },

  /** Writes all texts or none. `undefined` removes a text. */
  async write(texts: Record<string, string | undefined>): Promise<void> {
    try {
      await sealAndStore(texts).catch(async () => {
        await protectedStore.makeRoom();
        await sealAndStore(texts);
      });
    } catch (error) {
      throw cannotStore(error);
    }
  },

  /** Deletes files that can be downloaded again. Set by the media cache. */
  makeRoom: async () => {},
};

async function sealAndStore(texts: Record<string, string | undefined>) {
  const entries = Object.entries(texts);
  const sealed = await Promise.all(entries.map(([, text]) => (text === undefined ? undefined : seal(text))));
  await inTransaction(['credentials'], 'readwrite', (store) =>
    Promise.all(
      entries.map(([name], index) => {
        const text = sealed[index];
        return text ? answerOf(store!.put(text, valueName(name))) : answerOf(store!.delete(valueName(name)));
      }),
    ),
  );
}

async function seal(text: string): Promise<SealedText> {
  const key = await loadSealingKey();
  const iv = crypto.getRandomValues(new Uint8Array(12));
  return {
    iv,
    data: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(text)),
  };
}
