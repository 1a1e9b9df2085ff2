import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { globalCache } from '@/core/storage/cache_store';
import { connectSandbox, holdNextAnswer, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { type Announcement, announcementsIn } from '../../../sandbox/announcements/announcements';
import type { Sandbox } from '../../../sandbox/server';
import { AnnouncementListScreen } from './announcement_list_screen';
import { AnnouncementScreen } from './announcement_screen';
import { announcementTimeLabel } from './announcement_time';
import { documentHeadHtml } from './document_head';
import { htmlToPlainText } from './html_to_plain_text';
import { popupContentSize } from './popup_height';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());
beforeEach(() => toasts.hide());

const refuse = (path: string) => sandbox.control.refuse({ path, msg: '服务繁忙', times: 1 });

async function openList() {
  const screen = new AnnouncementListScreen(new ScreenScope());
  onTestFinished(screen.scope.close);
  const loading = screen.load();
  return { screen, loading, atOnce: screen.rows.map(({ title }) => title) };
}

test('the list shows each announcement once, starts with the cached copy, and remembers what was read', async () => {
  refuse('/app/announcement/list');
  const first = await openList();
  expect([first.atOnce, first.screen.isLoading]).toEqual([[], true]);
  await first.loading;
  const { failure, isLoading, banners: alone } = first.screen;
  expect([failure, isLoading, alone.length]).toEqual(['服务繁忙', false, 3]);
  await first.screen.refresh();
  const { rows, banners } = first.screen;
  expect([rows.length, banners.length, first.screen.failure]).toEqual([5, 3, undefined]);
  expect(rows.filter(({ id }) => banners.some((banner) => banner.id === id))).toEqual([]);

  const reading = first.screen.open(rows[0]!);
  expect(first.screen.isUnread(rows[0]!)).toBe(true);
  stack.top?.close();
  await reading;

  refuse('/app/announcement/list');
  refuse('/app/announcement/banner');
  const offline = await openList();
  expect(offline.atOnce).toEqual(rows.map(({ title }) => title));
  await offline.loading;
  expect(offline.screen.rows).toEqual(rows);
  expect(rows.map(offline.screen.isUnread)).toEqual([false, true, true, true, true]);
});

test('late banners do not push the list down', async () => {
  globalCache.remove('announcement_banner');
  const { screen, loading } = await openList();
  expect(screen.rows.length).toBeGreaterThan(0);
  await loading;
  expect(screen.banners).toEqual([]);
  refuse('/app/announcement/list');
  await screen.refresh();
  expect(screen.banners).toHaveLength(3);
});

test('slow banners do not hold up the list', async () => {
  globalCache.remove('announcement_list');
  globalCache.remove('announcement_banner');
  const answerNow = holdNextAnswer('/app/announcement/banner.*');
  const { screen } = await openList();
  await vi.waitFor(() => expect(screen.rows.length).toBeGreaterThan(0), 3000);
  answerNow();
  await expect.poll(() => globalCache.read('announcement_banner')).toBeTruthy();
  expect(screen.banners).toEqual([]);
});

test('on a slow line, banners that arrive right after the list are shown', async () => {
  globalCache.remove('announcement_list');
  globalCache.remove('announcement_banner');
  const answerList = holdNextAnswer('/app/announcement/list.*');
  const answerBanners = holdNextAnswer('/app/announcement/banner.*');
  const { screen, loading } = await openList();
  await Promise.all([answerList.reached, answerBanners.reached]);
  await new Promise((resolve) => setTimeout(resolve, 1100));
  answerList();
  setTimeout(answerBanners, 50);
  await loading;
  expect(screen.banners).toHaveLength(3);
});

test('banners that failed to load are there at the next visit', async () => {
  globalCache.remove('announcement_banner');
  refuse('/app/announcement/banner');
  await (await openList()).loading;
  await expect.poll(() => globalCache.read('announcement_banner')).toBeTruthy();
});

test('an announcement is copied as plain text, or just its title until it has loaded', async () => {
  const copied = vi.fn();
  vi.stubGlobal('navigator', { clipboard: { writeText: copied } });
  sandbox.control.announce({ title: '调整', contentHtml: '<p>甲</p><ul><li>乙</li></ul>' });
  const { screen, loading } = await openList();
  await loading;
  const { id } = screen.rows[0]!;
  refuse(`/app/announcement/${id}`);
  const page = new AnnouncementScreen(new ScreenScope(), id, ' 公告 ');
  await page.load();
  expect(toasts.current?.text).toBe('服务繁忙');
  await page.copy();
  await page.load();
  await page.copy();
  vi.unstubAllGlobals();
  expect(copied.mock.calls).toEqual([
    ['公告'],
    [expect.stringMatching(/^调整\n\n\d{4}-\d\d-\d\d \d\d:\d\d\n\n甲\n· 乙$/)],
  ]);
});

test('a withdrawn announcement no longer shows its cached text', async () => {
  const [{ id }] = announcementsIn(sandbox.world).rows as [Announcement];
  const open = () => new AnnouncementScreen(new ScreenScope(), id, '公告');
  await open().load();
  announcementsIn(sandbox.world).rows.shift();
  const page = open();
  const loading = page.load();
  expect(page.detail).toBeDefined();
  await loading;
  expect([page.detail, toasts.current?.text]).toEqual([undefined, '公告不存在或已下线']);
});

test('HTML in a title is escaped', () => {
  expect(documentHeadHtml('A<b>&', '')).toContain('>A&lt;b&gt;&amp;<');
  expect(documentHeadHtml('', '')).toBe('');
});

test('the time label counts calendar days', () => {
  vi.useFakeTimers({ now: new Date(2026, 0, 1, 0, 1), toFake: ['Date'] });
  const times = [new Date(2026, 0, 1), new Date(2025, 11, 31, 23, 59), new Date(2025, 11, 30), undefined];
  expect(times.map(announcementTimeLabel)).toEqual(['今天 00:00', '昨天 23:59', '2025-12-30 00:00', '']);
  vi.useRealTimers();
});

test('plain text keeps the line breaks and escaped characters', () => {
  const html =
    '<p>甲&nbsp;乙</p><ul><li>一</li><LI class="x">二<br/>三</li></ul><div></div><div></div><p>&amp;lt;</p>';
  expect(htmlToPlainText(html)).toBe('甲 乙\n· 一\n· 二\n三\n\n&lt;');
});

test.each([
  ['a picture alone', 1, '<img src="a.png">', { height: 276.4, overflows: false }],
  ['nothing', 1, '<p></p>', { height: 96, overflows: false }],
  ['two short paragraphs', 1, '<p>照常值班</p><p>新年快乐</p>', { height: 153.6, overflows: false }],
  [
    'two short paragraphs in large type',
    1.5,
    '<p>照常值班</p><p>新年快乐</p>',
    { height: 182.4, overflows: false },
  ],
  ['a long text', 1, `<p>${'字'.repeat(400)}</p>`, { height: 336, overflows: true }],
])('the popup height for %s', (_, textScale, html, size) => {
  expect(popupContentSize(html, { width: 390, height: 800, textScale })).toEqual(size);
});
