import { when } from 'mobx';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { fileStore } from '@/platform/file_store';
import { PictureSource } from './picture_source';

const request = { url: 'https://pictures.test/a.png', namespace: 'avatar' };
let isOnline = true;
const serve = vi.fn(async () => {
  if (!isOnline) throw new TypeError('offline');
  return new Response('picture');
});

beforeEach(async () => {
  isOnline = true;
  serve.mockClear();
  vi.stubGlobal('fetch', serve);
  await fileStore.remove((await fileStore.entries()).map(({ key }) => key));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('shows a picture from the device, also one that another view has fetched meanwhile', async () => {
  const waiting = new PictureSource(request);
  const heard = when(() => waiting.address !== undefined);
  await new PictureSource(request).load();
  await heard;
  expect(waiting.address).toMatch(/^blob:/);
  expect(new PictureSource(request).address).toBe(waiting.address);
  expect(serve).toHaveBeenCalledTimes(1);
});

it('shows the bare address when it may not read the picture, and tries three more times when that fails', async () => {
  isOnline = false;
  const source = new PictureSource(request);
  await source.load();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  for (const delay of [900, 2000, 5000]) {
    expect(source.address).toBe(request.url);
    const tries = serve.mock.calls.length;
    await source.broken();
    expect(source.address).toBeUndefined();
    vi.advanceTimersByTime(delay - 1);
    expect(serve).toHaveBeenCalledTimes(tries);
    vi.advanceTimersByTime(1);
    await when(() => source.address !== undefined);
  }
  await source.broken();
  expect(vi.getTimerCount()).toBe(0);
});

it('fetches a damaged file anew, at most twice', async () => {
  const source = new PictureSource(request);
  await source.load();
  for (const downloads of [2, 3]) {
    const damaged = source.address;
    await source.broken();
    expect(serve).toHaveBeenCalledTimes(downloads);
    expect(source.address).not.toBe(damaged);
  }
  await source.broken();
  expect(source.address).toBeUndefined();
  expect(serve).toHaveBeenCalledTimes(3);
});

it.each(['', 'a.png', 'ftp://pictures.test/a.png', 'data:image/png;base64,AA=='])(
  'never loads "%s"',
  async (url) => {
    const source = new PictureSource({ ...request, url });
    await source.load();
    expect(source.address).toBeUndefined();
    expect(serve).not.toHaveBeenCalled();
  },
);
