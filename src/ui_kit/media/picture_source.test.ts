import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { mediaCache } from '@/core/storage/media_cache';
import { fileStore } from '@/platform/file_store';
import { PictureSource } from './picture_source';

const request = { url: 'https://pictures.test/a.png', namespace: 'avatar' };
const signed = (signature: string) => ({
  ...request,
  cacheKey: '7',
  url: `${request.url}?sign=${signature}`,
});
const serve = vi.fn(async () => new Response('picture'));

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  serve.mockClear();
  vi.stubGlobal('fetch', serve);
  await fileStore.remove((await fileStore.entries()).map(({ key }) => key));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Shows it once and waits until the device has its copy. */
async function keep(of: typeof request) {
  new PictureSource(of).drawn();
  vi.runAllTimers();
  await vi.waitFor(async () => expect(await mediaCache.storedMedia(of)).toBeDefined());
}

it('shows a picture from its address, and from the device once that cannot be reached', async () => {
  await keep(request);
  const source = new PictureSource(request);
  expect(source.address).toBe(request.url);
  await source.broken();
  expect(source.address).toMatch(/^blob:/);
  expect(serve).toHaveBeenCalledTimes(1);
});

it('knows a picture again whose address was signed anew', async () => {
  await keep(signed('1'));
  expect(new PictureSource(signed('2')).address).toMatch(/^blob:/);
  const other = new PictureSource({ ...signed('1'), cacheKey: '8' });
  expect(other.address).toBeUndefined();
  await other.load();
  expect(other.address).toBe(signed('1').url);
});

it('tries three more times when there is no copy, and later again until it is no longer shown', async () => {
  const source = new PictureSource(request);
  for (const delay of [900, 2000, 5000]) {
    await source.broken();
    vi.advanceTimersByTime(delay - 1);
    expect(source.address).toBeUndefined();
    vi.advanceTimersByTime(1);
    expect(source.address).toBe(request.url);
  }
  expect(source.isLost).toBe(false);
  await source.broken();
  expect([source.isLost, source.address]).toEqual([true, undefined]);
  vi.runAllTimers();
  expect([source.isLost, source.address]).toEqual([true, request.url]);
  await source.broken();
  source.stop();
  expect(vi.getTimerCount()).toBe(0);
});

it('drops a damaged copy and asks the web', async () => {
  await keep(signed('1'));
  const source = new PictureSource(signed('2'));
  await source.broken();
  expect(source.address).toBe(signed('2').url);
  expect(await mediaCache.storedMedia(signed('1'))).toBeUndefined();
});

it.each(['', 'a.png', 'ftp://pictures.test/a.png', 'data:image/png;base64,AA=='])(
  'never loads "%s"',
  async (url) => {
    const source = new PictureSource({ ...request, url });
    await source.load();
    expect([source.address, source.isLost]).toEqual([undefined, true]);
  },
);
