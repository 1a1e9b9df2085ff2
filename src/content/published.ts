import { callApi, saysGone } from '@/core/network';
import { sharedCopy } from '@/core/storage/device_copy';
import { platformName } from '@/platform/device';
import type { ScreenScope } from '@/ui_kit/screen_model';

const DAY = 86_400_000;

interface Source<T> {
  path: string;
  query?: Record<string, string>;
  /** The key of the cached copy, which expires after a day. */
  key: string;
  description: string;
  read: (data: unknown) => T;
}

/** Public content that needs no session and differs by platform. */
export function published<T>({ path, query, key, description, read }: Source<T>) {
  const copy = sharedCopy<T | undefined>(key, read, DAY);
  return {
    /** The cached copy, to show until the fresh one arrives. */
    cached: copy.read,
    async fetch(): Promise<T> {
      const content = await callApi('GET', path, description, {
        query: { ...query, platform: platformName() },
        withAuth: false,
        read,
      }).catch((error) => {
        if (saysGone(error)) copy.keep(undefined);
        throw error;
      });
      copy.keep(content);
      return content;
    },
  };
}

/**
 * Shows the cached copy at once and the fresh one when it arrives. A failure shows only without a cached copy, or if the
 * content was withdrawn.
 */
export async function showCachedThenFresh<T>(
  scope: ScreenScope,
  key: string,
  { cached, fetch }: ReturnType<typeof published<T>>,
  show: (content: T | undefined) => void,
) {
  const known = cached();
  if (known) show(known);
  await scope.latest(key, fetch, show);
  if (!scope.failure(key) || cached()) return;
  show(undefined);
  scope.toastFailure(key);
}
