import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { connectSandbox, holdNextAnswer, loseNextAnswer, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { pickFromAlbum } from '@/platform/picking';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../../sandbox/accounts';
import type { Sandbox } from '../../../../sandbox/server';
import { loadOperationsProfile } from '../provider_centre_store';
import { type PageEditorParams, PageEditorScreen } from './page_editor_screen';

vi.mock('@/platform/picking', async (load) => ({ ...(await load<object>()), pickFromAlbum: vi.fn() }));

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  globalThis.nativeShell = { call: async () => ({ photos: 'granted' }) };
  await signIn(demoPhones.provider);
});
afterAll(() => {
  globalThis.nativeShell = undefined;
  return sandbox.stop();
});
beforeEach(() => {
  toasts.current = undefined;
});

const TOO_LARGE = 5 * 1024 * 1024 + 1;
const picks = (...sizes: number[]) =>
  vi
    .mocked(pickFromAlbum)
    .mockResolvedValueOnce(
      sizes.map((size) => ({ file: LocalFile.from(new Blob([new Uint8Array(size)]), 'a.png') })),
    );

async function open(change: (page: PageEditorParams) => PageEditorParams = (page) => page) {
  const { profile, authorizations, shop } = await loadOperationsProfile();
  const screen = new PageEditorScreen(new ScreenScope(), change({ profile: profile!, authorizations, shop }));
  await screen.load();
  return screen;
}

const saved = async () => (await loadOperationsProfile()).shop!;

test('the page can be saved once pictures that failed to upload are removed', async () => {
  const screen = await open();
  const { pictures } = screen;
  const before = pictures.entries;
  picks(8, TOO_LARGE, 8);
  await pictures.add();
  expect(await screen.save()).toBe(false);
  expect(toasts.current?.text).toBe('有 1 张图片上传失败，请重试或移除后再提交');
  pictures.remove(before.length + 1);
  pictures.remove(0);
  screen.setAnnouncement(' 今晚在线 ');
  expect(await screen.save()).toBe(true);
  const { media, announcement } = await saved();
  expect(media.map(({ ossId }) => ossId)).toEqual(pictures.stored.map(({ ossId }) => ossId));
  expect([media.length, announcement]).toEqual([before.length + 1, '今晚在线']);
});

test('after a change on another device, the first save is refused and the second one merges the changes', async () => {
  const [screen, elsewhere] = [await open(), await open()];
  elsewhere.setAnnouncement('周末在线');
  await elsewhere.save();
  screen.choosePreset('rain');
  expect(await screen.save()).toBe(false);
  expect(toasts.current?.text).toContain('已在别处更新');
  expect([screen.announcement, screen.draft.isOutdated]).toEqual(['周末在线', false]);
  expect(await screen.save()).toBe(true);
  expect(await saved()).toMatchObject({ announcement: '周末在线', coverAssetId: 'rain' });
});

test('the last selected cover is saved, whichever tab is open', async () => {
  const screen = await open();
  picks(8);
  await screen.uploadCover();
  const uploaded = screen.cover;
  picks(8);
  const late = screen.uploadCover();
  await vi.waitUntil(() => screen.isBusy, { interval: 1 });
  screen.choosePhoto({ id: uploaded.coverOssId!, url: uploaded.coverUrl });
  await late;
  screen.showCovers('certified');
  await screen.save();
  expect(await saved()).toMatchObject(uploaded);

  const next = await open();
  expect(next.coverSource).toBe('custom');
  next.choosePhoto(next.certifiedPhotos![0]!);
  expect(next.cover).toMatchObject({ coverAssetId: '', coverOssId: next.certifiedPhotos![0]!.id });
  next.choosePreset('neon');
  await next.save();
  expect(await saved()).toMatchObject({ coverAssetId: 'neon', coverOssId: undefined });
});

test('a new cover and a new picture arrive although the editor was reopened and the answer got lost', async () => {
  const first = await open();
  picks(8);
  const answerNow = holdNextAnswer('/oss/upload');
  const uploading = first.uploadCover();
  await answerNow.reached;
  first.scope.close();
  const again = await open();
  const before = again.cover;
  answerNow();
  await uploading;
  expect(again.cover).not.toEqual(before);
  picks(8);
  await again.pictures.add();
  loseNextAnswer('/app/provider/page');
  expect([await again.save(), toasts.current?.text]).toEqual([true, '大神主页已保存并发布']);
  expect(await saved()).toMatchObject(again.cover);
});

test.each<[string, (page: PageEditorParams) => PageEditorParams, string]>([
  [
    'no game is available',
    (page) => ({
      ...page,
      profile: { ...page.profile, primaryGameId: undefined },
      authorizations: page.authorizations.map((one) => ({ ...one, status: 'REJECTED' })),
    }),
    '暂无可用主游戏',
  ],
  [
    'a picture has no id',
    (page) => ({ ...page, shop: { ...page.shop!, media: [{ ossId: '0', url: 'http://a/b.png' }] } }),
    '主页媒体资源异常，请删除后重新上传',
  ],
])('the page cannot be saved when %s', async (_, change, reason) => {
  const screen = await open(change);
  expect(await screen.save()).toBe(false);
  expect(toasts.current?.text).toBe(reason);
});

test('unsaved changes are restored until they are saved or discarded', async () => {
  const first = await open();
  first.setAnnouncement('今晚不在');
  first.scope.close();

  const again = await open();
  expect(again.draft).toMatchObject({ isRestored: true, isOutdated: false });
  expect([again.tab, again.announcement]).toEqual(['announcement', '今晚不在']);
  const elsewhere = await open((page) => ({ ...page, shop: { ...page.shop!, announcement: '别处写的' } }));
  expect(elsewhere.draft.isOutdated).toBe(true);

  again.draft.reset();
  expect(again.announcement).toBe('别处写的');
  expect((await open()).draft.isRestored).toBe(false);
});
