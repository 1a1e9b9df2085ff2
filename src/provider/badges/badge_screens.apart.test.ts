import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { connectSandbox, loseNextAnswer, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { pickFromAlbum } from '@/platform/picking';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { providerChanges } from '../provider_changes';
import { BadgeApplicationScreen } from './application_screen';
import { badgeService } from './badge_api';
import { isWorn } from './badge_records';
import { BadgeCentreScreen } from './pages/badge_centre_screen';
import { BadgeDetailScreen } from './pages/badge_detail_screen';

vi.mock('@/platform/picking', async (load) => ({ ...(await load<object>()), pickFromAlbum: vi.fn() }));
vi.mock('@/ui_kit/overlays/confirm_dialog', () => ({ showConfirmDialog: async () => true }));

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  globalThis.nativeShell = { call: async () => ({ photos: 'granted' }) };
});
afterAll(() => {
  globalThis.nativeShell = undefined;
  return sandbox.stop();
});
beforeEach(() => {
  toasts.current = undefined;
});

const close = vi.fn();
beforeEach(() => close.mockClear());

const badge = async (code: string) =>
  (await badgeService.loadCatalogue()).find(({ badgeCode }) => badgeCode === code)!;
const detailOf = async (code: string) => new BadgeDetailScreen(new ScreenScope(), await badge(code), close);
const formFor = async (code: string) =>
  new BadgeApplicationScreen(new ScreenScope(), await badge(code), close);
const photo = (name: string, size = 8) => ({ file: LocalFile.from(new Blob([new Uint8Array(size)]), name) });

test('a double tap wears a badge once, and a fourth one is refused and keeps the page open', async () => {
  await signIn(demoPhones.provider);
  const third = await detailOf('rank');
  await Promise.all([third.toggleWorn(), third.toggleWorn()]);
  expect(close.mock.calls).toEqual([[true]]);
  expect(toasts.current?.text).toBe('已佩戴，会展示在你的大神卡片和主页上');
  expect(isWorn(await badge('rank'))).toBe(true);

  const fourth = await detailOf('hundred');
  await fourth.toggleWorn();
  expect(toasts.current?.text).toContain('最多佩戴 3 枚');
  expect([close.mock.calls.length, fourth.isBusy]).toEqual([1, false]);
});

test('a change of a badge shows on all pages, even if the reload fails', async () => {
  await signIn(demoPhones.provider);
  const centre = new BadgeCentreScreen(new ScreenScope());
  await centre.load();
  const own = centre.badges!.find(({ badgeCode }) => badgeCode === 'rank')!;
  sandbox.control.refuse({ path: '/app/badges' });
  const heard = vi.fn();
  const stop = providerChanges.listen(heard);
  await new BadgeDetailScreen(new ScreenScope(), own, close).toggleWorn();
  stop();
  expect(isWorn(centre.badges!.find(({ id }) => id === own.id)!)).toBe(!isWorn(own));
  expect(heard).toHaveBeenCalled();
});

test('a failed eligibility check is retried', async () => {
  await signIn(demoPhones.newcomer);
  const centre = new BadgeCentreScreen(new ScreenScope());
  sandbox.control.refuse({ path: '/app/provider/me' });
  await centre.load();
  const reason = () => centre.badges!.find(({ badgeCode }) => badgeCode === 'sing')!.ineligibleReason;
  expect(reason()).toBe('暂时无法核验服务资格，请稍后重试');
  await expect.poll(reason).toBe('尚未入驻大神服务');
});

test('an application that was decided meanwhile cannot be cancelled, and the page shows the decision', async () => {
  await signIn(demoPhones.provider);
  const screen = await detailOf('sing');
  sandbox.control.reviewBadge({ phone: demoPhones.provider, badgeCode: 'sing', reject: '歌单看不清' });
  loseNextAnswer('/cancel');
  await screen.cancelApplication();
  expect(toasts.current?.tone).toBe('warning');
  expect(close).not.toHaveBeenCalled();
  await expect.poll(() => screen.badge).toMatchObject({ refusal: '歌单看不清' });
  expect(screen.badge.pendingApplicationId).toBeUndefined();
});

test('a failed reload keeps the badges and shows a toast, a failed first load shows the error on the page', async () => {
  await signIn();
  const screen = new BadgeCentreScreen(new ScreenScope());
  sandbox.control.refuse({ path: '/app/badges', msg: '维护中' });
  await screen.load();
  expect([screen.failure, screen.badges, toasts.current]).toEqual(['维护中', undefined, undefined]);

  await screen.load();
  expect(screen.failure).toBeUndefined();
  sandbox.control.refuse({ path: '/app/badges', msg: '维护中' });
  await screen.refresh();
  expect(screen.badges).not.toHaveLength(0);
  expect(toasts.current?.text).toBe('维护中');
});

test('an application names what is missing, keeps uploaded pictures, and is sent once', async () => {
  await signIn();
  const form = await formFor('rank');
  const [game, rank, uid] = form.fields;
  const [first, second] = game!.options;
  expect(form.problem).toBe('请填写认证游戏');
  form.choose(game!, first!.value);
  form.choose(rank!, '星耀');
  form.choose(game!, second!.value);
  expect(form.problem).toBe('请填写当前段位');
  form.choose(rank!, rank!.options.find(({ parentValue }) => parentValue === second!.value)!.value);
  form.answer(uid!, ' 88001234 ');
  expect(form.problem).toBe('请至少上传 1 张凭证图片');

  vi.mocked(pickFromAlbum).mockResolvedValue([
    photo('一.png'),
    photo('大.png', 5 * 1024 * 1024 + 1),
    photo('二.png'),
  ]);
  await form.photos.add();
  expect(form.photos.entries.map(({ error }) => error)).toEqual([
    undefined,
    '单张凭证图片不能超过 5MB，当前 5.0MB',
    undefined,
  ]);
  const { stored } = form.photos;
  await form.submit();
  expect(toasts.current?.text).toBe('有凭证上传失败，请点击重试');
  form.photos.remove(1);
  sandbox.control.refuse({ path: `/app/badges/${form.badge.id}/apply`, msg: '稍后再试' });
  await form.submit();
  expect(toasts.current?.text).toBe('稍后再试');

  await Promise.all([form.submit(), form.submit()]);
  expect(close.mock.calls).toEqual([[true]]);
  expect(form.photos.stored).toEqual(stored);
  expect((await badge('rank')).pendingApplicationId).toBeTruthy();
});

test('an application is sent even if its page closes, and its draft is cleared', async () => {
  await signIn(demoPhones.provider);
  const form = await formFor('avatar');
  expect(form.photos.entries).not.toHaveLength(0);
  const sent = form.submit();
  form.scope.close();
  await sent;
  expect(toasts.current?.text).toBe('申请已提交，请耐心等待审核');
  expect((await badge('avatar')).pendingApplicationId).toBeTruthy();
  expect((await formFor('avatar')).draft.isRestored).toBe(false);
});
