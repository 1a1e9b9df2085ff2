import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { autorun } from 'mobx';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { fileStore } from '@/platform/file_store';
import { preferences, protectedStore } from '@/platform/storage';
import { mediaCache } from './media_cache';

const DAY = 86_400_000;
let origin = '';
let served: string[] = [];
let beforeAnswer = async () => {};

const server = createServer(async ({ url = '' }, response) => {
  served.push(url);
  await beforeAnswer();
  if (url.startsWith('/missing')) response.statusCode = 404;
  response.setHeader('content-type', 'image/png');
  response.end(url.startsWith('/empty') ? '' : `picture ${served.length}`);
});

beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());

beforeEach(async () => {
  served = [];
  beforeAnswer = async () => {};
  preferences.write('kelvaro.account.active', '7');
  await fileStore.remove((await fileStore.entries()).map(({ key }) => key));
});

/** Moves the clock that file ages are measured by. Timers are not affected. */
async function after(milliseconds: number, run: () => Promise<void>) {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + milliseconds });
  await run().finally(() => vi.useRealTimers());
}

test('a file is downloaded once, even with different spellings of its address', async () => {
  const request = { url: `${origin}/a.PNG`, namespace: 'avatar' };
  const progress = vi.fn();
  const [first, second] = await Promise.all([
    mediaCache.fetchCachedMedia(request, { onProgress: progress }),
    mediaCache.fetchCachedMedia({ ...request, url: ` ${origin.replace('http', 'HTTP')}/a.PNG` }),
  ]);
  expect(second).toBe(first);
  expect(await first.text()).toBe('picture 1');
  expect([first.name, first.type]).toEqual(['a.PNG', 'image/png']);
  expect(progress).toHaveBeenLastCalledWith(9, 9);
  expect(await mediaCache.fetchCachedMedia(request)).toBe(first);
  expect(served).toEqual(['/a.PNG']);
});

test('a key identifies the content when its address changes', async () => {
  const place = { namespace: 'icon', cacheKey: 'game:1' };
  await mediaCache.fetchCachedMedia({ ...place, url: `${origin}/a.png?sign=1` });
  await mediaCache.fetchCachedMedia({ ...place, url: `${origin}/a.png?sign=2` });
  expect(served).toHaveLength(1);
});

test('a view updates when another one has downloaded its picture', async () => {
  const request = { url: `${origin}/b.png`, namespace: 'avatar' };
  const seen: boolean[] = [];
  const release = autorun(() => seen.push(mediaCache.cachedFileNow(request) !== undefined));
  await mediaCache.prefetchMedia([{ url: `${origin}/missing.png`, namespace: 'avatar' }, request]);
  release();
  expect(seen).toEqual([false, true]);
});

test('after a restart the newest files are in memory at once', async () => {
  const request = { url: `${origin}/c.png`, namespace: 'avatar' };
  await mediaCache.fetchCachedMedia(request);
  vi.resetModules();
  const { mediaCache: restarted } = await import('./media_cache');
  expect(restarted.cachedFileNow(request)).toBeUndefined();
  await (await import('@/platform/file_store')).fileStore.open();
  expect(await restarted.cachedFileNow(request)?.text()).toBe('picture 1');
});

test('community media expire after seven days, others stay', async () => {
  const post = { url: `${origin}/post.jpg`, namespace: 'community_post' };
  await mediaCache.fetchCachedMedia(post);
  await mediaCache.fetchCachedMedia({ url: `${origin}/face.jpg`, namespace: 'avatar' });

  await after(6 * DAY, async () => {
    expect(mediaCache.cachedFileNow(post)).toBeDefined();
    expect(await mediaCache.scanMediaCache()).toMatchObject({ fileCount: 2, cleanableFileCount: 0 });
  });
  await after(8 * DAY, async () => {
    expect(mediaCache.cachedFileNow(post)).toBeUndefined();
    expect(await mediaCache.scanMediaCache()).toEqual({
      totalBytes: 18,
      cleanableBytes: 9,
      fileCount: 2,
      cleanableFileCount: 1,
    });
    await mediaCache.deleteExpiredMedia();
    expect(await mediaCache.scanMediaCache()).toMatchObject({ fileCount: 1, cleanableFileCount: 0 });
    await mediaCache.fetchCachedMedia(post);
    expect(served).toEqual(['/post.jpg', '/face.jpg', '/post.jpg']);
  });
});

test('each account has its own media, which are removed with it', async () => {
  const request = { url: `${origin}/d.png`, namespace: 'chat', scope: 'account' } as const;
  await mediaCache.fetchCachedMedia(request);
  const voice = {
    namespace: 'im_message',
    scope: 'account',
    stableKey: 'm1',
    fileName: 'voice.wav',
  } as const;
  await mediaCache.stableMediaFile(voice).write(new Blob(['sound']));
  expect((await mediaCache.stableMediaFile(voice).read())?.name).toBe('voice.wav');

  preferences.write('kelvaro.account.active', '77');
  expect(mediaCache.cachedFileNow(request)).toBeUndefined();
  await mediaCache.fetchCachedMedia(request);
  beforeAnswer = () => mediaCache.removeAccountMedia('7');
  await mediaCache.fetchCachedMedia({ ...request, url: `${origin}/late.png`, accountId: '7' });
  expect((await fileStore.entries()).map(({ key }) => key.split('/')[0])).toEqual(['account_77']);

  preferences.remove('kelvaro.account.active');
  expect(mediaCache.cachedFileNow(request)).toBeUndefined();
  await expect(mediaCache.fetchCachedMedia(request)).rejects.toThrow('账号级媒体缓存需要活跃账号');
});

test('a full device still shows pictures that it cannot store', async () => {
  const full = vi.spyOn(fileStore, 'write').mockRejectedValue(new DOMException('full', 'QuotaExceededError'));
  const file = await mediaCache.fetchCachedMedia({ url: `${origin}/e.png`, namespace: 'avatar' });
  full.mockRestore();
  expect(await file.text()).toBe('picture 1');
});

test.each([
  ['ftp://example.com/a.png', 'avatar', '必须是有效的 HTTP/HTTPS URL'],
  ['/a.png', 'avatar', '必须是有效的 HTTP/HTTPS URL'],
  ['ORIGIN/a.png', 'a.b', '仅支持字母、数字、下划线和短横线'],
  ['ORIGIN/empty.png', 'avatar', '媒体下载结果为空'],
  ['ORIGIN/missing.png', 'avatar', '服务器开小差了，请稍后重试'],
])('%s in %s fails', async (url, namespace, message) => {
  const request = { url: url.replace('ORIGIN', origin), namespace };
  await expect(mediaCache.fetchCachedMedia(request)).rejects.toThrow(message);
  expect(mediaCache.cachedFileNow(request)).toBeUndefined();
});

test('a full device drops downloads to store credentials, but not the files of drafts', async () => {
  await mediaCache.fetchCachedMedia({ url: `${origin}/a.png`, namespace: 'avatar' });
  const place = { namespace: 'draft_file', stableKey: '1', fileName: 'a.png' };
  await mediaCache.stableMediaFile(place).write(new Blob(['mine']));
  const { put } = IDBObjectStore.prototype;
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
    this: IDBObjectStore,
    value,
    key,
  ) {
    if (mediaCache.cachedFileNow({ url: `${origin}/a.png`, namespace: 'avatar' }))
      throw new DOMException('full', 'QuotaExceededError');
    return put.call(this, value, key);
  });
  onTestFinished(() => void full.mockRestore());
  await protectedStore.write({ access_token: '令牌' });
  expect(await protectedStore.read('access_token')).toBe('令牌');
  expect(await mediaCache.stableMediaFile(place).read()).toBeDefined();
});
