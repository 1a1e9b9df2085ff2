import { when } from 'mobx';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { activeAccountId, setActiveAccount } from '@/core/session/active_account';
import { connectSandbox, signIn } from '@/core/testing';
import { gameCatalogue } from '@/games/game_catalogue';
import { LocalFile } from '@/platform/files';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { accountsIn, demoPhones } from '../../../sandbox/accounts';
import { momentsIn } from '../../../sandbox/community/moments';
import type { Sandbox } from '../../../sandbox/server';
import { ComposerMedia } from './composer_media';
import { ComposerScreen } from './composer_screen';
import { DraftFiles } from './draft_files';

let sandbox: Sandbox;
let screen: ComposerScreen;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
  await gameCatalogue.getCatalogueGames();
});
afterAll(() => sandbox.stop());
beforeEach(async () => {
  await open();
  screen.chooseGame(screen.games[0]!.id);
  return () => screen.scope.close();
});

async function open() {
  screen?.scope.close();
  screen = new ComposerScreen(new ScreenScope());
  await screen.load();
}

const own = () => {
  const me = accountsIn(sandbox.world).withPhone(demoPhones.buyer);
  return momentsIn(sandbox.world).filter(({ author }) => author === me);
};

async function picture(name: string) {
  const item = new ComposerMedia({ isVideo: false, assetId: name });
  item.prepared(LocalFile.from(new Blob([name], { type: 'image/jpeg' }), `${name}.jpg`));
  await new DraftFiles().keep(item);
  return item;
}

test('what was written outlives a reload, and is gone once it is posted', async () => {
  screen.write('<b>三连胜</b> & 一碗面');
  screen.reorder([await picture('一'), await picture('二')]);
  await open();
  expect([screen.text, screen.media.length, screen.isRestored]).toEqual(['<b>三连胜</b> & 一碗面', 2, true]);
  expect(await screen.media[1]!.file!.text()).toBe('二');

  const id = await screen.publish();
  expect(own()[0]).toMatchObject({ id, content: '<b>三连胜</b> & 一碗面', media: [{}, {}] });
  await open();
  expect([screen.isEmpty, screen.isRestored]).toEqual([true, false]);
});

test('who writes on before the old pictures are there, or leaves, keeps all of it', async () => {
  screen.write('昨晚');
  screen.reorder([await picture('一')]);
  for (const text of ['昨晚的', '昨晚的决赛']) {
    screen.scope.close();
    screen = new ComposerScreen(new ScreenScope());
    const loaded = screen.load();
    expect(screen.isRestored).toBe(true);
    screen.write(text);
    if (text === '昨晚的') continue;
    await loaded;
  }
  expect([screen.text, screen.media.length]).toEqual(['昨晚的决赛', 1]);
  screen.reset();
});

test('who leaves while pictures go up is told that the moment waits, and it does', async () => {
  screen.write('等等我');
  screen.reorder([await picture('一')]);
  const before = own().length;
  const published = screen.publish();
  screen.scope.close();
  expect(toasts.current?.text).toBe('动态未发布，已存为草稿');
  expect(await published).toBeUndefined();
  await open();
  expect([own().length, screen.text, screen.media.length]).toEqual([before, '等等我', 1]);
  screen.reset();
});

test('a moment that arrives after its author has signed out ends his draft and no other', async () => {
  const author = activeAccountId();
  screen.write('换号前发的');
  const published = screen.publish();
  setActiveAccount('another');
  const other = new ComposerScreen(new ScreenScope());
  other.write('另一个人的草稿');
  await published;
  other.scope.close();
  const kept = new ComposerScreen(new ScreenScope()).text;
  setActiveAccount(author);
  expect([kept, new ComposerScreen(new ScreenScope()).text]).toEqual(['另一个人的草稿', '']);
});

test('pictures that were not yet smaller when the page closed are made so the next time', async () => {
  const picked = LocalFile.from(new Blob(['原图'], { type: 'image/jpeg' }), '原图.jpg');
  const item = new ComposerMedia({ isVideo: false, picked });
  screen.reorder([item]);
  await new DraftFiles().keepPicked([item]);
  await open();
  expect(screen.media).toHaveLength(1);
  await when(() => !screen.isPreparing);
  expect(await screen.media[0]!.file!.text()).toBe('原图');
  screen.clearMedia();
});

test('a film that cannot be read is not posted as a blank tile', async () => {
  const picked = LocalFile.from(new Blob(['不是视频'], { type: 'video/mp4' }), '片.mp4');
  const item = new ComposerMedia({ isVideo: true, picked });
  screen.reorder([item]);
  await new DraftFiles().keepPicked([item]);
  await open();
  await when(() => !screen.isPreparing);
  expect(screen.blockReason).toBe('视频无法读取，移除后即可发布');
  screen.clearMedia();
});

test('a failed picture is named, and the next try sends only what is missing', async () => {
  screen.reorder([await picture('一'), await picture('二'), await picture('三')]);
  const uploads = vi.spyOn(LocalFile.prototype, 'requireReadable');
  uploads.mockImplementationOnce(async () => {});
  uploads.mockImplementationOnce(() => Promise.reject(new Error('文件不存在')));
  expect(await screen.publish()).toBeUndefined();
  expect(toasts.current?.text).toMatch(/^第 2 个媒体上传失败：/);
  uploads.mockClear();
  expect(await screen.publish()).toBeTruthy();
  expect(uploads).toHaveBeenCalledTimes(2);
  uploads.mockRestore();
});

test('a moment whose answer got lost is not posted twice', async () => {
  const before = own().length;
  screen.write('连接断了也只发一次');
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (...call: Parameters<typeof fetch>) => {
    const answer = await fetch(...call);
    const isPost = String(call[0]).endsWith('/app/community');
    if (isPost) {
      vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')));
      throw new TypeError('offline');
    }
    return answer;
  });
  expect(await screen.publish()).toBeUndefined();
  vi.unstubAllGlobals();
  expect([own().length, screen.text]).toEqual([before + 1, '连接断了也只发一次']);
  expect(await screen.publish()).toBe(own()[0]!.id);
  expect(own()).toHaveLength(before + 1);
});

test('what is missing is said before anything is sent', async () => {
  screen.chooseGame('');
  screen.write('你好');
  await screen.publish();
  expect(toasts.current?.text).toBe('请先选择游戏');
  screen.chooseGame(screen.games[0]!.id);
  screen.reorder([new ComposerMedia({ isVideo: true })]);
  expect([screen.canPublish, screen.blockReason]).toEqual([false, '正在处理视频，完成后即可发布']);
  screen.reorder([]);
  screen.write(' ');
  expect([screen.canPublish, screen.blockReason]).toEqual([false, '']);
});
