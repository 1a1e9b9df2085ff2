import { callApi } from '@/core/network';
import { sharedCopy } from '@/core/storage/device_copy';
import { platformName } from '@/platform/device';
import type { ScreenScope } from '@/ui_kit/screen_model';

const DAY = 86_400_000;

interface Source<T> {
  path: string;
  query?: Record<string, string>;
  /** Where the device keeps a copy for a day. */
  key: string;
  description: string;
  read: (data: unknown) => T;
}

/** Something that everybody may read, signed in or not. The platforms have texts of their own. */
export function published<T>({ path, query, key, description, read }: Source<T>) {
  const copy = sharedCopy(key, read, DAY);
  return {
    /** The copy of the last time, to be shown until the fresh one arrives. */
    cached: copy.read,
    async fetch(): Promise<T> {
      const content = await callApi('GET', path, description, {
        query: { ...query, platform: platformName() },
        withAuth: false,
        read,
      });
      copy.keep(content);
      return content;
    },
  };
}

/**
 * Shows what the device has kept at once and the fresh copy when it arrives. A failure matters only to
 * those who have nothing to read.
 */
export async function showCachedThenFresh<T>(
  scope: ScreenScope,
  key: string,
  { cached, fetch }: ReturnType<typeof published<T>>,
  show: (content: T) => void,
) {
  const known = cached();
  if (known) show(known);
  await scope.latest(key, fetch, show);
  if (!known) scope.tellFailure(key);
}
