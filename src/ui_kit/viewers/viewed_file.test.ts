import { expect, test, vi } from 'vitest';
import { LocalFile } from '@/platform/files';
import { ScreenScope } from '../screen_model';
import { ViewedFile } from './viewed_file';

test('a video that failed to load is retried and then shown', async () => {
  vi.useFakeTimers();
  const file = LocalFile.from(new Blob(), 'a.mp4');
  const load = vi.fn<() => Promise<LocalFile>>().mockRejectedValueOnce(new Error('offline'));
  const viewed = new ViewedFile(new ScreenScope(), { load: load.mockResolvedValue(file) }, vi.fn(), vi.fn());
  viewed.load();
  await vi.advanceTimersByTimeAsync(1000);
  expect([viewed.hasFailed, viewed.file]).toEqual([true, undefined]);
  await vi.advanceTimersByTimeAsync(2000);
  expect([viewed.hasFailed, viewed.file]).toEqual([false, file]);
  vi.useRealTimers();
});

test('a small picture that failed is not retried once the full one has loaded', async () => {
  vi.useFakeTimers();
  const file = LocalFile.from(new Blob(), 'a.jpg');
  const load = vi.fn(() => Promise.reject(new Error('gone')));
  const viewed = new ViewedFile(new ScreenScope(), { load, loadBetter: async () => file }, vi.fn(), vi.fn());
  viewed.load();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([viewed.hasFailed, viewed.file, load.mock.calls.length]).toEqual([false, file, 1]);
  vi.useRealTimers();
});
