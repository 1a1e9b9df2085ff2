import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { demoPhones } from '../../../sandbox/accounts';
import { noticesIn } from '../../../sandbox/notices/notices';
import type { Sandbox } from '../../../sandbox/server';
import { badgeService, fetchVerifiedPhotos } from './badge_api';
import {
  type Badge,
  canApply,
  isBlocked,
  isHeld,
  isWorn,
  mergeBadge,
  readBadge,
  readUserBadge,
  validityText,
} from './badge_records';
import { optionsFor, readBadgeFormFields } from './form_fields';

describe('the badge catalogue', () => {
  let sandbox: Sandbox;
  beforeAll(async () => {
    sandbox = await connectSandbox();
  });
  afterAll(() => sandbox.stop());

  const load = async () => new Map((await badgeService.loadCatalogue()).map((one) => [one.badgeCode, one]));
  const badge = async (code: string) => (await load()).get(code)!;

  test('shows the status of each badge of a provider', async () => {
    await signIn(demoPhones.provider);
    const badges = await load();
    const codes = (matches: (one: Badge) => unknown) =>
      [...badges.values()].filter(matches).map(({ badgeCode }) => badgeCode);
    expect([...badges.keys()].slice(0, 4)).toEqual(['avatar', 'platform', 'guard', 'gold']);
    expect(codes(isWorn)).toEqual(['gold', 'fun']);
    expect(codes(isHeld)).toEqual(['avatar', 'platform', 'gold', 'fun', 'rank', 'hundred']);
    expect(codes(isBlocked).map((code) => badges.get(code)?.myStatus)).toEqual([
      'REVOKED',
      'SUSPENDED',
      'EXPIRED',
    ]);
    expect(codes((one) => one.pendingApplicationId)).toEqual(['sing']);
    expect(codes(canApply)).toEqual(['avatar', 'guard', 'coach']);
    expect(badges.get('rank')?.rankCredentials).toEqual([
      { serviceType: 'COMPANION', rankLabel: '星陨纪元 · 星耀' },
    ]);
  });

  test('explains why the user cannot apply', async () => {
    await signIn(demoPhones.secondProvider);
    expect((await badge('sing')).ineligibleReason).toBe('尚未获得陪服务授权');
    sandbox.control.changeProvider({ phone: demoPhones.secondProvider, status: 'DISABLED' });
    expect((await badge('sing')).ineligibleReason).toBe('大神档案已被运营停用');
    await signIn(demoPhones.buyer);
    expect((await badge('sing')).ineligibleReason).toBe('尚未入驻大神服务');
    expect(canApply(await badge('rank'))).toBe(true);
    sandbox.control.refuse({ path: '/app/provider/me' });
    expect((await badge('sing')).ineligibleReason).toBe('暂时无法核验服务资格，请稍后重试');
  });

  test('limits a provider to three worn badges', async () => {
    await signIn(demoPhones.provider);
    const [third, fourth] = [await badge('rank'), await badge('hundred')];
    await badgeService.setWorn(third.userBadgeId!, true);
    await expect(badgeService.setWorn(fourth.userBadgeId!, true)).rejects.toThrow('最多佩戴 3 枚');
    await badgeService.setWorn(third.userBadgeId!, false);
    expect(isWorn(await badge('rank'))).toBe(false);
  });

  test('follows a buyer from the application to the badge', async () => {
    await signIn(demoPhones.provider);
    const [photo] = await fetchVerifiedPhotos();
    await signIn(demoPhones.buyer);
    const rank = await badge('rank');
    const [game] = readBadgeFormFields(rank.applicationSchema)[0]!.options;
    const answers = { gameId: game!.value, rankLabel: ' 星耀 ', uid: '' };
    await expect(badgeService.apply(rank.id, answers, [])).rejects.toThrow('请至少上传 1 张');

    await badgeService.apply(rank.id, answers, [photo!.id]);
    const { pendingApplicationId, pendingApplicationVersion } = await badge('rank');
    await badgeService.cancelApplication(pendingApplicationId!, pendingApplicationVersion!);
    expect(canApply(await badge('rank'))).toBe(true);

    await badgeService.apply(rank.id, answers, [photo!.id]);
    sandbox.control.reviewBadge({ phone: demoPhones.buyer, badgeCode: 'rank' });
    // Reloads open pages.
    expect(noticesIn(sandbox.world).rows[0]).toMatchObject({ title: '勋章已点亮', content: rank.badgeName });
    expect((await badge('rank')).rankCredentials).toMatchObject([{ rankLabel: '星陨纪元 · 星耀' }]);
  });

  test('throws if a request fails', async () => {
    await signIn();
    sandbox.control.refuse({ path: '/app/badges/me' });
    await expect(badgeService.loadCatalogue()).rejects.toThrow('获取我的勋章失败');
  });
});

test.each([
  [{ status: 'active', worn: 'Y' }, 'EARNED', true],
  [{ status: 'ACTIVE', worn: true, effectiveTime: Date.now() + 2000 }, 'EARNED', true],
  [{ status: 'ACTIVE', worn: 1, expireTime: 1_000_000_000 }, 'EXPIRED', false],
  [{ status: 'ACTIVE', worn: true, effective_time: 4_000_000_000_000 }, 'EXPIRED', false],
  [{ status: 'REVOKED', worn: true }, 'REVOKED', false],
])('the status of the held badge %j', (json, myStatus, worn) => {
  const merged = mergeBadge(readBadge({ id: 3 }), {
    userBadge: readUserBadge({ userBadgeId: 7, id: 3, ...json }),
  });
  expect(merged).toMatchObject({ myStatus, worn, userBadgeId: '7', badgeName: '未命名勋章' });
});

test('an invalid expiry date is ignored', () => {
  const badge = readBadge({ id: 3, validityType: 'FIXED', fixedExpireTime: 9_000_000_000_000_000 });
  expect(validityText(badge)).toBe('以平台规则为准');
});

test.each([
  [{ id: 7, userBadgeId: 9 }, '9', '7'],
  [{ id: 7, badge_id: 3 }, '7', '3'],
  [{ id: 7, badge: { id: '1938475610293847561' } }, '7', '1938475610293847561'],
  [{ id: 7 }, '7', undefined],
])('the ids in %j', (json, userBadgeId, badgeId) => {
  expect(readUserBadge(json)).toMatchObject({ userBadgeId, badgeId });
});

test.each([
  [{}, '永久有效'],
  [{ validityType: ' days', validityDays: 90 }, '获得后 90 天'],
  [{ validityType: 'FIXED', fixed_expire_time: new Date(2026, 2, 5, 9, 7).getTime() }, '至 2026-03-05 09:07'],
  [{ validityType: 'FIXED', validityDays: 30 }, '30 天'],
  [{ validityType: 'SEASON' }, '以平台规则为准'],
])('the validity of %j', (json, text) => {
  expect(validityText(readBadge(json))).toBe(text);
});

test('form fields are read from a list, an object or their JSON text, with a default field if there are none', () => {
  const keys = (schema: unknown) => readBadgeFormFields(schema).map(({ key }) => key);
  expect(keys([{ name: 'uid' }, 'x', { label: '无键' }])).toEqual(['uid']);
  expect(keys('{"properties":{"plan":{"type":"textarea"},"no":1}}')).toEqual(['plan']);
  for (const none of [undefined, '', '不是 JSON', {}, '[]', 7]) expect(keys(none)).toEqual(['remark']);
});

test('the options of a field depend on another field', () => {
  const [field] = readBadgeFormFields([
    {
      key: 'rank',
      type: 'Dropdown',
      depends_on: 'gameId',
      options: [{ value: '星耀', gameId: 1 }, { id: '白熊', game_id: 2 }, '其他', { label: '空' }],
    },
  ]);
  const values = (chosen: Record<string, string>) => optionsFor(field!, chosen).map(({ value }) => value);
  expect([values({}), values({ gameId: '2' })]).toEqual([[], ['白熊', '其他']]);
});
