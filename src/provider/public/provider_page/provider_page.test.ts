/*
 * Tests the screen model of a provider's page against a sandbox server, then the narrowing of
 * packages and the wording of response times as plain functions. The page tests share one sandbox
 * and one provider, whose favourite mark is removed before each test. Several of them hold back or
 * refuse an answer to fix the order of events, so the position of each `await` is part of what
 * they check.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { connectSandbox, holdNextAnswer, signIn } from '@/core/testing';
import { gameCatalogue, readGameCategories } from '@/games/game_catalogue';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { PagedList, ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones, demoUsernames } from '../../../../sandbox/accounts';
import type { Sandbox } from '../../../../sandbox/server';
import { providerChanges } from '../../provider_changes';
import { readPageSnapshot } from '../page_snapshot';
import { readPublicProviderDetail } from '../public_provider';
import {
  favoriteProvider,
  fetchProviderDetail,
  fetchProviderPage,
  unfavoriteProvider,
} from '../public_provider_api';
import { narrowPackages, type PackageChoice } from './package_choice';
import { ProviderPageScreen } from './provider_page_screen';
import { formatResponseTime } from './response_time';

describe('a provider page', () => {
  const provider = demoUsernames.provider;
  let sandbox: Sandbox;
  beforeAll(async () => {
    sandbox = await connectSandbox();
  });
  beforeEach(async () => {
    await signIn();
    await unfavoriteProvider(provider);
  });
  afterAll(() => sandbox.stop());

  // With `known`, the page starts with the row from a search, as if opened from a list; otherwise
  // it has only the id and no details until `load`.
  const open = async (publicUserId: string, known = false) => {
    const detail = known ? (await fetchProviderPage(1, { keyword: publicUserId })).rows[0] : undefined;
    return new ProviderPageScreen(new ScreenScope(), publicUserId, detail);
  };

  test('lists show the new status of a provider, and the favourite mark, which a stale response does not undo', async () => {
    const list = new PagedList(
      new ScreenScope(),
      (page) => fetchProviderPage(page, {}),
      (row) => row.publicUserId,
    );
    // From here on the list takes in changes made elsewhere, which is how the page's news reaches
    // its rows.
    list.follow(providerChanges);
    await list.refresh();
    const screen = await open(provider, true);
    // Changed only after the page and the list have their data, so 'busy' can reach the list only
    // through the page's load.
    sandbox.control.changeProvider({ phone: demoPhones.provider, acceptStatus: 'BUSY' });
    // Not awaited, so that the favourite is toggled while the details are still on their way.
    const loading = screen.load();
    await Promise.all([screen.toggleFavorite(), loading]);
    expect([screen.isFavorite, (await fetchProviderDetail(provider)).favorited]).toEqual([true, true]);
    // One row comes from the list and one from the stored snapshot. The two values expected below
    // also prove that the provider was found in both.
    const known = [...list.rows, ...readPageSnapshot()!.rows].filter((row) => row.publicUserId === provider);
    expect(known.map(({ favorited }) => favorited)).toEqual([true, true]);
    expect(known[0]!.acceptStatus).toBe('busy');

    sandbox.control.refuse({ path: `/app/provider/favorite/${provider}`, msg: '系统繁忙' });
    const failing = screen.toggleFavorite();
    // Checked before awaiting: the mark changes at once, and the refusal then brings it back along
    // with the server's message.
    expect(screen.isFavorite).toBe(false);
    await failing;
    expect([screen.isFavorite, toasts.current?.text]).toEqual([true, '系统繁忙']);
  });

  test('a tap on the heart counts even while the one before is being sent', async () => {
    const screen = await open(provider, true);
    const answerNow = holdNextAnswer('/app/provider/favorite');
    const adding = screen.toggleFavorite();
    // Waits until the first request has arrived, so the second tap surely falls into the time when
    // it is unanswered.
    await answerNow.reached;
    void screen.toggleFavorite();
    expect(screen.isFavorite).toBe(false);
    answerNow();
    await adding;
    // Only the first call was awaited, so its promise must also cover sending what the second tap
    // asked for.
    expect([screen.isFavorite, (await fetchProviderDetail(provider)).favorited]).toEqual([false, false]);
  });

  test('another page of the same provider shows the new favourite too, even if it is still loading', async () => {
    const [page, loaded, loading] = [await open(provider), await open(provider), await open(provider)];
    await Promise.all([page.load(), loaded.load()]);
    // Holds back the details of the third page until another page has set the mark. Only one
    // answer is held, so the request of the toggle itself gets through.
    const answerNow = holdNextAnswer(provider);
    const load = loading.load();
    await answerNow.reached;
    await page.toggleFavorite();
    answerNow();
    await load;
    expect([loaded.isFavorite, loading.isFavorite]).toEqual([true, true]);
  });

  test('after a failure the page shows whether the provider is a favourite', async () => {
    const screen = await open(provider, true);
    // Set after the page got its data, so the page still starts from the state without the mark.
    await favoriteProvider(provider);
    sandbox.control.refuse({ path: '/app/provider/favorite', msg: '系统繁忙' });
    await screen.toggleFavorite();
    // Polls, because the correct state may arrive only after the refused toggle has settled.
    await vi.waitFor(() => expect(screen.isFavorite).toBe(true));
  });

  test('a double tap opens the package choice once', async () => {
    const screen = await open(provider, true);
    // Both calls start before either can finish. Closing the one sheet has to settle both
    // promises, or the last line would hang.
    const asked = [screen.startOrder(), screen.startOrder()];
    expect(stack.open.map(({ page }) => page.kind)).toEqual(['sheet']);
    stack.top!.close();
    await Promise.all(asked);
  });

  test('providers cannot add, call, order from or report themselves', async () => {
    await signIn(provider);
    const screen = await open(provider, true);
    const orderPackage = () => screen.order(screen.detail!.packages[0]!);
    const attempts = [screen.toggleFavorite, screen.startOrder, screen.openChat, orderPackage, screen.report];
    // The toast is read right after each call without awaiting, so the refusal has to happen
    // synchronously. No two neighbouring attempts expect the same text, so one that shows nothing
    // is noticed by the toast left over from before.
    const answers = attempts.map((attempt) => {
      attempt();
      return toasts.current?.text;
    });
    expect(answers).toEqual([
      '不能收藏自己',
      '不能向自己下单',
      '不能与自己发起会话',
      '不能向自己下单',
      '不能举报自己',
    ]);
    expect([screen.isOwn, screen.isFavorite]).toEqual([true, false]);
  });

  test('if the details fail to load, the page shows the known data or the error', async () => {
    // Relies on a sandbox provider that is listed in searches but whose details fail to load.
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
    // Region c belongs to the first game but to no package, so it must not be offered.
    gameCatalogue.games = readGameCategories([
      { id: 1, gameName: '两区', zones: [zone('a'), zone('b'), zone('c')] },
      { id: 2, gameName: '一区', zones: [zone('d')] },
      { id: 3, gameName: '无区' },
    ]);
  });

  // Packages 3 and 5 name no region although their games have some, so they are never listed.
  // Package 6 belongs to a game without regions and always is.
  const offers: [id: number, gameId: number, zoneIds: string[], groupId?: number][] = [
    [1, 1, ['a'], undefined],
    [2, 1, ['a', 'b'], 7],
    [3, 1, [], 7],
    [4, 2, ['d']],
    [5, 2, []],
    [6, 3, []],
  ];
  // Runs while the tests are collected, before `beforeAll` fills the catalogue. `narrowPackages`
  // needs the catalogue, so it is called inside the test.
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

  // Groups are written as label and package ids. Region a holds packages 1 and 2: the second has a
  // group and comes first, the other lands under 其他, hence "开黑:2 其他:1".
  const cases: [string, PackageChoice, { zones: string; zoneId?: string; groups: string }][] = [
    ['with several regions, the buyer has to choose one', {}, { zones: 'ab', groups: '' }],
    [
      'a region shows its packages, ungrouped ones last',
      { zoneId: 'a' },
      { zones: 'ab', zoneId: 'a', groups: '开黑:2 其他:1' },
    ],
    ['a region of another game is ignored', { zoneId: 'd' }, { zones: 'ab', groups: '' }],
    ['a single region is preselected', { gameId: '2' }, { zones: 'd', zoneId: 'd', groups: '其他:4' }],
    ['without regions all packages are shown', { gameId: '3' }, { zones: '', groups: '其他:6' }],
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
  // The values sit at the switches between units. 119 seconds round to 2 minutes; 3570 are 59.5
  // minutes, which would round to 60 and so already appear as hours. 35,999 is just below ten
  // hours and keeps its decimal, 36,000 drops it.
  const times = [undefined, 59, 60, 119, 3570, 5400, 35_999, 36_000].map(formatResponseTime);
  expect(times).toEqual(['--', '59秒', '1分钟', '2分钟', '1.0小时', '1.5小时', '10.0小时', '10小时']);
});
