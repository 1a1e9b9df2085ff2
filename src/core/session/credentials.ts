import { preferences, protectedStore } from '@/platform/storage';

/** Reads a credential. One that an early installation left in the plain preferences moves to protected storage. */
export async function readCredential(key: string): Promise<string | undefined> {
  const exposed = preferences.read(key);
  if (exposed === undefined) return protectedStore.read(key);
  await protectedStore.write({ [key]: exposed });
  preferences.remove(key);
  return exposed;
}
