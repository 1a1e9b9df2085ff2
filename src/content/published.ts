import type { ScreenScope } from '@/ui_kit/screen_model';

/**
 * Shows what the device has kept at once and the fresh copy when it arrives. A failure matters only to
 * those who have nothing to read.
 */
export async function showCachedThenFresh<T>(
  scope: ScreenScope,
  key: string,
  { cached, fetch, show }: { cached: T | undefined; fetch: () => Promise<T>; show: (content: T) => void },
) {
  if (cached) show(cached);
  await scope.latest(key, fetch, show);
  if (!cached) scope.tellFailure(key);
}
