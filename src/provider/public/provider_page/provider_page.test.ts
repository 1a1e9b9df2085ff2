import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { gameCatalogue, readGameCategories } from '@/games/game_catalogue';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { PagedList, ScreenScope } from '@/ui_kit/screen_model';
import { demoUsernames } from '../../../../sandbox/accounts';
import type { Sandbox } from '../../../../sandbox/server';
import { providerChanges } from '../../provider_changes';
import { readPageSnapshot } from '../page_snapshot';
import { readPublicProviderDetail } from '../public_provider';
import { fetchProviderDetail, fetchProviderPage, unfavoriteProvider } from '../public_provider_api';
import { narrowPackages, type PackageChoice } from './package_choice';
import { ProviderPageScreen } from './provider_page_screen';
import { formatResponseTime } from './response_time';

describe('a page in front of the backend', () => {
  const provider = demoUsernames.provider;
  let sandbox: Sandbox;
  beforeAll(async () => {
    sandbox = await connectSandbox();
  });
  beforeEach(async () => {
    await signIn();
    await unfavoriteProvider(provider);
  });
  afterEach(() => void vi.useRealTimers());
  afterAll(() => sandbox.stop());

  const open = async (publicUserId: string, known = false) => {
    const detail = known ? (await fetchProviderPage(1, { keyword: publicUserId })).rows[0] : undefined;
    return new ProviderPageScreen(new ScreenScope(), publicUserId, detail);
  };

  test('two quick taps keep the provider once, and an older record does not undo them', async () => {
    vi.useFakeTimers({ toFake: ['performance'] });
    const list = new PagedList(
      new ScreenScope(),
      (page) => fetchProviderPage(page, {}),
      (row) => row.publicUserId,
    );
    list.follow(providerChanges);
    await list.refresh();
    const screen = await open(provider, true);
    const loading = screen.load();
    await Promise.all([screen.toggleFavorite(), screen.toggleFavorite(), loading]);
    vi.advanceTimersByTime(300);
    await screen.toggleFavorite();
    expect([screen.isFavorite, (await fetchProviderDetail(provider)).favorited]).toEqual([true, true]);
    const known = [...list.rows, ...readPageSnapshot()!.rows].filter((row) => row.publicUserId === provider);
    expect(known.map(({ favorited }) => favorited)).toEqual([true, true]);

    sandbox.control.refuse({ path: `/app/provider/favorite/${provider}`, msg: '系统繁忙' });
    vi.advanceTimersByTime(300);
    const failing = screen.toggleFavorite();
    expect(screen.isFavorite).toBe(false);
    await failing;
    expect([screen.isFavorite, toasts.current?.text]).toEqual([true, '系统繁忙']);
  });

  test('two quick taps ask once which package it shall be', async () => {
    const screen = await open(provider, true);
    const asked = [screen.startOrder(), screen.startOrder()];
    expect(stack.open.map(({ page }) => page.kind)).toEqual(['sheet']);
    stack.top!.close();
    await Promise.all(asked);
  });

  test('providers neither keep nor call nor report themselves', async () => {
    await signIn(provider);
    const screen = await open(provider, true);
    const attempts = [screen.toggleFavorite, screen.openChat, screen.report];
    const answers = attempts.map((attempt) => {
      attempt();
      return toasts.current?.text;
    });
    expect(answers).toEqual(['不能收藏自己', '不能与自己发起会话', '不能举报自己']);
    expect([screen.isOwn, screen.isFavorite]).toEqual([true, false]);
  });

  test('a record that cannot be read leaves what the card knew, or a page that says so', async () => {
    const { publicUserId } = (await fetchProviderPage(1, { keyword: '白爷' })).rows[0]!;
    const [fromCard, fromLink] = [await open(publicUserId, true), await open(publicUserId)];
    await Promise.all([fromCard.load(), fromLink.load()]);
    expect([fromCard.detail?.displayName, fromCard.failure]).toEqual(['白爷', expect.any(String)]);
    expect(fromLink.failure).toBeTruthy();
  });
});

describe('choosing a package', () => {
  const zone = (id: string) => ({ id, zoneName: `${id}区` });
  beforeAll(() => {
    gameCatalogue.games = readGameCategories([
      { id: 1, gameName: '两区', zones: [zone('a'), zone('b'), zone('c')] },
      { id: 2, gameName: '一区', zones: [zone('d')] },
      { id: 3, gameName: '无区' },
    ]);
  });

  const offers: [id: number, gameId: number, zoneIds: string[], groupId?: number][] = [
    [1, 1, ['a'], undefined],
    [2, 1, ['a', 'b'], 7],
    [3, 1, [], 7],
    [4, 2, ['d']],
    [5, 2, []],
    [6, 3, []],
  ];
  const { packages } = readPublicProviderDetail({
    packages: offers.map(([id, gameId, zoneIds, groupId]) => ({
      packageTemplateId: id,
      authorizationId: 1,
      gameId,
      zoneIds,
      groupId,
      groupName: groupId ? '开黑' : '',
    })),
  });

  const cases: [string, PackageChoice, { zones: string; zoneId?: string; groups: string }][] = [
    ['two regions wait for a choice', {}, { zones: 'ab', groups: '' }],
    [
      'a region shows its packages, those of no group last',
      { zoneId: 'a' },
      { zones: 'ab', zoneId: 'a', groups: '开黑:2 其他:1' },
    ],
    ['a region of another game counts for nothing', { zoneId: 'd' }, { zones: 'ab', groups: '' }],
    ['the only region is chosen', { gameId: '2' }, { zones: 'd', zoneId: 'd', groups: '其他:4' }],
    ['without regions all are there', { gameId: '3' }, { zones: '', groups: '其他:6' }],
  ];
  test.each(cases)('%s', (_, choice, expected) => {
    const { zones, zoneId, groups } = narrowPackages(packages, choice);
    expect({
      zones: zones.map(({ id }) => id).join(''),
      zoneId,
      groups: groups
        .map(({ label, offers }) => `${label}:${offers.map((offer) => offer.packageTemplateId).join()}`)
        .join(' '),
    }).toEqual({ zoneId: undefined, ...expected });
  });
});

test('response times', () => {
  const times = [undefined, 59, 60, 119, 3570, 5400, 35_999, 36_000].map(formatResponseTime);
  expect(times).toEqual(['--', '59秒', '1分钟', '2分钟', '1.0小时', '1.5小时', '10.0小时', '10小时']);
});
