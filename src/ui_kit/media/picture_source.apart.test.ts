import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { setActiveAccount } from '@/core/session/active_account';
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
  serve.mockReset().mockImplementation(async () => new Response('picture'));
  vi.stubGlobal('fetch', serve);
  await fileStore.remove((await fileStore.entries()).map(({ key }) => key));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function shown(of: typeof request) {
  const source = new PictureSource(of);
  await source.load();
  return source;
}

it('downloads a picture once, even if its address is signed again', async () => {
  const { address } = await shown(signed('1'));
  expect(address).toMatch(/^blob:/);
  expect(new PictureSource(signed('2')).address).toBe(address);
  expect(new PictureSource({ ...signed('1'), cacheKey: '8' }).address).toBeUndefined();
  expect(serve).toHaveBeenCalledTimes(1);
});

it('retries three times, and then less often until the picture is no longer shown', async () => {
  serve.mockRejectedValue(new TypeError('offline'));
  const source = await shown(request);
  for (const [tries, delay] of [900, 2000, 5000].entries()) {
    expect(source.isLost).toBe(false);
    vi.advanceTimersByTime(delay - 1);
    expect(serve).toHaveBeenCalledTimes(tries + 1);
    vi.advanceTimersByTime(1);
    await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  }
  expect(source.isLost).toBe(true);
  source.stop();
  expect(vi.getTimerCount()).toBe(0);
});

it('skips pictures that have scrolled away before their turn', async () => {
  let answer = () => {};
  const late = new Promise<void>((resolve) => {
    answer = resolve;
  });
  serve.mockImplementation(() => late.then(() => new Response('picture')));
  const rows = Array.from({ length: 30 }, (_, row) => new PictureSource({ ...request, cacheKey: `${row}` }));
  const loading = rows.map((row) => row.load());
  await vi.waitFor(() => expect(serve).toHaveBeenCalledTimes(12));
  for (const row of rows) row.stop();
  answer();
  await Promise.all(loading);
  expect(serve).toHaveBeenCalledTimes(12);
});

it('downloads a damaged copy again', async () => {
  const source = await shown(request);
  await source.broken();
  expect([source.address, await mediaCache.storedMedia(request)]).toEqual([undefined, undefined]);
  vi.advanceTimersByTime(900);
  await vi.waitFor(() => expect(source.address).toMatch(/^blob:/));
});

it('draws pictures of an earlier visit from their address, and from the copy if that fails', async () => {
  setActiveAccount('7');
  (await shown(request)).drawn();
  vi.advanceTimersByTime(2000);
  vi.resetModules();
  const { PictureSource: Restarted } = await import('./picture_source');
  const source = new Restarted(request);
  expect(source.address).toBe(request.url);
  await source.broken();
  expect(source.address).toMatch(/^blob:/);
  expect(serve).toHaveBeenCalledTimes(1);
  setActiveAccount(undefined);
});

it('never lets the browser draw an SVG', async () => {
  const addressOf = vi.spyOn(URL, 'createObjectURL');
  serve.mockResolvedValue(new Response('<svg/>', { headers: { 'content-type': 'image/svg+xml' } }));
  await shown(request);
  expect((await mediaCache.storedMedia(request))!.type).toBe('image/svg+xml');
  expect((await shown(request)).address).toMatch(/^blob:/);
  expect(addressOf.mock.calls.map(([file]) => (file as Blob).type)).toEqual(['application/octet-stream']);
});

it.each(['', 'a.png', 'ftp://pictures.test/a.png', 'data:image/png;base64,AA=='])(
  'never loads "%s"',
  async (url) => {
    const source = new PictureSource({ ...request, url });
    await source.load();
    expect([source.address, source.isLost]).toEqual([undefined, true]);
  },
);
