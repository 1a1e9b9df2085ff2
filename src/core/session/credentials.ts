import { preferences, protectedStore } from '@/platform/storage';

/**
 * Reads a text that must not lie in the open. Early installations kept such texts among the plain
 * preferences; one that is still there moves.
 */
export async function readCredential(key: string): Promise<string | undefined> {
  const exposed = preferences.read(key);
  if (exposed === undefined) return protectedStore.read(key);
  await protectedStore.write({ [key]: exposed });
  preferences.remove(key);
  return exposed;
}
