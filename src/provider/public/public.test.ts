import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { gameCatalogue } from '@/games/game_catalogue';
import { demoPhones, demoUsernames } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { providerPageCopy, readPageSnapshot } from './page_snapshot';
import {
  gameRankLabel,
  type ProviderBadgeEntry,
  primaryRankCredential,
  readProviderReview,
  readPublicProviderDetail,
  selectDisplayBadges,
} from './public_provider';
import {
  favoriteProvider,
  fetchProviderDetail,
  fetchProviderPage,
  fetchProviderReviews,
  unfavoriteProvider,
} from './public_provider_api';

describe('the public provider API', () => {
  let sandbox: Sandbox;
  beforeAll(async () => {
    sandbox = await connectSandbox();
    await signIn();
  });
  afterAll(() => sandbox.stop());

  test('the list combines all filters, and ignores a zone without its game', async () => {
    const [star] = await gameCatalogue.getCatalogueGames();
    const everybody = await fetchProviderPage(1);
    expect([everybody.rows.length, everybody.total]).toEqual([20, 45]);
    expect((await fetchProviderPage(1, { zoneId: star!.zones[0]!.id, keyword: '  ' })).total).toBe(45);

    const { rows } = await fetchProviderPage(1, {
      gameId: star!.id,
      gender: 'female',
      serviceType: 'COACHING',
      badgeCode: ' GOLD ',
    });
    expect(rows.map(({ displayName }) => displayName)).toEqual(['南枝', '菲菲']);
    expect((await fetchProviderPage(1, { keyword: demoUsernames.provider })).rows[0]?.displayName).toBe(
      '南枝',
    );
  });

  test('long ids keep all their digits', async () => {
    const [first, second] = (await fetchProviderPage(1)).rows;
    expect([first?.userId, second?.userId]).toEqual(['1893745120986431002', '1893745120986431003']);
  });

  test('only the first page of the unfiltered list is cached', async () => {
    const { rows } = await fetchProviderPage(1);
    await fetchProviderPage(2);
    await fetchProviderPage(1, { gender: 'male' });
    const snapshot = readPageSnapshot();
    expect(snapshot?.rows).toEqual(rows);
    expect(snapshot?.total).toBe(45);
  });

  test('a provider with invalid packages is listed, but the details fail to load', async () => {
    const [provider] = (await fetchProviderPage(1, { keyword: '白爷' })).rows;
    await expect(fetchProviderDetail(provider!.publicUserId)).rejects.toThrow(
      '获取大神详情失败：data 格式异常',
    );
  });

  test('favourites belong to the account', async () => {
    await favoriteProvider(demoUsernames.provider);
    expect((await fetchProviderDetail(demoUsernames.provider)).favorited).toBe(true);
    await signIn(demoPhones.secondProvider);
    expect((await fetchProviderDetail(demoUsernames.provider)).favorited).toBe(false);
    await expect(favoriteProvider(demoUsernames.secondProvider)).rejects.toThrow('不能收藏自己');
    await signIn();
    await unfavoriteProvider(demoUsernames.provider);
    expect((await fetchProviderDetail(demoUsernames.provider)).favorited).toBe(false);
  });

  test('reviews load page by page', async () => {
    const [first, last] = await Promise.all(
      [1, 6].map((page) => fetchProviderReviews(demoUsernames.provider, page)),
    );
    expect([first?.rows.length, last?.rows.length, last?.total]).toEqual([20, 5, 105]);
  });
});

test('an invalid row in the cache does not affect the others', () => {
  localStorage.setItem('kelvaro.account.active', '7');
  providerPageCopy().keep({ rows: [{ displayName: '甲' }, { packages: [{}] }], total: 9 });
  expect(readPageSnapshot()).toMatchObject({ rows: [{ displayName: '甲' }], total: 9 });
});

test('unusual values of a provider are normalised', () => {
  const detail = readPublicProviderDetail({
    gender: ' female',
    acceptStatus: 'busy ',
    orderFull: 'true',
    averageRating: '4.8',
    positiveRate: null,
    displayGameIds: [3, 'x', '2064607111729684481', null],
    packages: [
      7,
      { packageTemplateId: 1, authorizationId: 2, gameId: 3, price: '12.5', zoneIds: ['12', ' 12', '', 7] },
    ],
  });
  expect(detail).toMatchObject({
    gender: 'female',
    acceptStatus: 'busy',
    orderFull: false,
    averageRating: 4.8,
    positiveRate: undefined,
    displayGameIds: ['3', '2064607111729684481'],
    packages: [{ price: 1250, zoneIds: ['12', '7'] }],
  });
  expect([9, 'abc', 0, '4'].map((rating) => readProviderReview({ rating }).rating)).toEqual([5, 1, 1, 4]);
});

const badge = (badgeCode: string, worn = false, ranks: [string, string][] = []): ProviderBadgeEntry => ({
  ...readPublicProviderDetail({ badges: [{ badgeCode }] }).badges[0]!,
  worn,
  rankCredentials: ranks.map(([gameId, rankLabel]) => ({ gameId, rankLabel, serviceType: '' })),
});

test.each([
  ['worn ones in their order', [badge('x'), badge('rank', true), badge('gold', true)], 'rank gold'],
  ['no more than three', ['a', 'b', 'c', 'd'].map((code) => badge(code, true)), 'a b c'],
  ['else by priority', ['platform', 'new', 'rank', 'gold'].map((code) => badge(code)), 'gold rank new'],
  ['never the photo badge', [badge('avatar', true), badge('fun')], 'fun'],
])('shown badges: %s', (_, badges, shown) => {
  expect(selectDisplayBadges(badges).map(({ badgeCode }) => badgeCode)).toEqual(shown.split(' '));
});

test.each([
  ['5', '星陨纪元', '星陨纪元 · 星耀'],
  ['5', ' ', '星陨纪元 · 星耀'],
  ['6', '零号特战', '零号特战 · 钻石'],
  ['7', '方块派对', '方块派对'],
  [undefined, '方块派对', '星陨纪元 · 星耀'],
])('the rank shown for game %s', (primaryGameId, name, label) => {
  const badges = [
    badge('rank', false, [
      ['5', '星陨纪元 · 星耀'],
      ['6', '钻石'],
    ]),
  ];
  const credential = primaryRankCredential({ badges, primaryGameId });
  expect(gameRankLabel({ id: primaryGameId ?? '7', name }, credential)).toBe(label);
});
