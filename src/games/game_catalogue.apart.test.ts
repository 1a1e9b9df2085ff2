import { when } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { globalCache } from '@/core/storage/cache_store';
import { connectSandbox, signIn } from '@/core/testing';
import type { Sandbox } from '../../sandbox/server';
import { GameCatalogue, preferredOrOnlyOption, readGameCategories } from './game_catalogue';

let sandbox: Sandbox;
beforeEach(async () => {
  sandbox = await connectSandbox();
  await signIn();
  globalCache.remove('game_catalog_v1');
});
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  await sandbox.stop();
});

const countRequests = () => {
  const fetched = vi.spyOn(globalThis, 'fetch');
  return () => fetched.mock.calls.filter(([url]) => String(url).endsWith('/app/games')).length;
};

test('concurrent calls share one request, and the next start has the list at once', async () => {
  const requests = countRequests();
  const catalogue = new GameCatalogue();
  const lists = await Promise.all(Array.from({ length: 10 }, () => catalogue.getCatalogueGames()));
  expect([requests(), new Set(lists).size, lists[0]?.length]).toEqual([1, 1, 12]);

  vi.resetModules();
  const restarted = await import('./game_catalogue');
  expect(restarted.gameCatalogue.games).toEqual(catalogue.games);
  await new GameCatalogue().getCatalogueGames();
  await vi.waitFor(() => expect(requests()).toBe(2));
});

test('a list is fresh for five minutes and is then renewed in the background', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const requests = countRequests();
  const catalogue = new GameCatalogue();
  const first = await catalogue.getCatalogueGames();
  vi.advanceTimersByTime(300_000);
  await catalogue.getCatalogueGames();
  expect(requests()).toBe(1);

  vi.advanceTimersByTime(1);
  expect(await catalogue.getCatalogueGames()).toBe(first);
  await vi.waitFor(() => expect(catalogue.games).not.toBe(first));
  expect(requests()).toBe(2);
});

test('without a backend the last list is used, and only without any list does the call fail', async () => {
  const refuse = () => sandbox.control.refuse({ path: '/app/games', code: 500 });
  const catalogue = new GameCatalogue();
  refuse();
  await expect(catalogue.getCatalogueGames()).rejects.toThrow('获取游戏品类失败');
  // The catalogue retries without another call.
  await when(() => catalogue.games !== undefined);
  const games = await catalogue.getCatalogueGames();
  refuse();
  expect(await catalogue.getCatalogueGames({ force: true })).toBe(games);
});

test('games are read with their zones and colours', () => {
  const games = readGameCategories([
    { id: ' ', gameCode: 'star', gameName: '星陨纪元', themeColor: '#80123456', iconUrl: 'ftp://a/b.png' },
    {
      id: '1720458630000000001',
      gameName: '雪原求生',
      themeColor: 'blue',
      isFeatured: 'yes',
      zones: [{ id: 2, zoneName: '南区', sort: 2 }, { id: 1, zoneName: '北区', sort: '1' }, { id: 3 }],
    },
    { id: 9 },
    'x',
  ]);
  expect(games).toMatchObject([
    { id: 'star', themeColor: '#12345680', iconUrl: '', zones: [], isFeatured: false },
    { id: '1720458630000000001', zones: [{ name: '北区' }, { name: '南区' }], isFeatured: true },
  ]);
  expect(games[1]!.themeColor).toMatch(/^#[\da-f]{6}$/);
});

test('a single option is preselected', () => {
  const [north, south] = [{ id: 'n' }, { id: 's' }];
  expect(preferredOrOnlyOption('s', [north, south])).toBe('s');
  expect(preferredOrOnlyOption('x', [north, south])).toBeUndefined();
  expect(preferredOrOnlyOption('x', [north])).toBe('n');
});
