import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { callApi } from '@/core/network';
import { session } from '@/core/session/session';
import { connectSandbox, signIn } from '@/core/testing';
import { demoPhones, demoUsernames } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { providerChanges } from '../provider_changes';
import { fetchProviderDetail, saveProviderSkill, saveProviderTags } from '../public/public_provider_api';
import {
  saveOrderRegions,
  saveProviderPage,
  setDisplayGames,
  setPackageListing,
  updateAcceptStatus,
} from './provider_centre_api';
import { loadOperationsProfile, providerCentreStore } from './provider_centre_store';
import { type ProviderOperationsProfile, readOperationsProfile } from './provider_record';
import {
  centreAccess,
  defaultDisplayGames,
  homeCompleteness,
  nextSetupTask,
  servedZonesOf,
  zoneOptionsOf,
} from './provider_rules';

describe('the provider centre', () => {
  let sandbox: Sandbox;
  beforeAll(async () => {
    sandbox = await connectSandbox();
    await signIn(demoPhones.provider);
  });
  afterAll(() => sandbox.stop());

  const own = () => loadOperationsProfile();
  const shown = () => fetchProviderDetail(demoUsernames.provider);

  test('changes by the provider show on the public page', async () => {
    const heard = vi.fn();
    providerChanges.listen(heard);
    const { profile, shop, authorizations, packages } = await own();
    const [star] = authorizations;
    const offer = packages.find(({ listed }) => listed)!;
    const picture = profile!.skillImages[0]!;

    await updateAcceptStatus('busy');
    await saveProviderSkill('只教走位', [picture], profile!.version + 1);
    await setDisplayGames([star!.gameId]);
    await saveProviderTags(['准时'], ['#2563EB'], shop!.version);
    await setPackageListing(offer.authorizationId, offer.id, false);
    await saveOrderRegions(star!.id, servedZonesOf(star!).slice(0, 1));
    await saveProviderPage({
      primaryGameId: star!.gameId,
      announcement: '今晚在线',
      cover: { coverAssetId: 'neon', coverUrl: '' },
      media: [picture],
      profileVersion: profile!.version + 3,
      shopVersion: shop!.version + 1,
    });

    const provider = await shown();
    expect(provider).toMatchObject({
      acceptStatus: 'busy',
      skillText: '只教走位',
      skillImageUrls: [picture.url],
      displayGameIds: [star!.gameId],
      shop: { tags: ['准时'], announcement: '今晚在线', coverAssetId: 'neon', media: [picture] },
    });
    expect(provider.packages.map(({ packageTemplateId }) => packageTemplateId)).not.toContain(offer.id);
    expect(provider.packages[0]!.zoneIds).toEqual(star!.zoneIds.slice(0, 1));
    expect(heard).toHaveBeenCalledTimes(7);
  });

  test('a change with an old version is refused', async () => {
    const heard = vi.fn();
    providerChanges.listen(heard);
    await expect(saveProviderSkill('', [], 0)).rejects.toThrow('资料已在别处更新');
    expect(heard).not.toHaveBeenCalled();
  });

  test('a reload after a change does not reuse an earlier request', async () => {
    const earlier = providerCentreStore.loadProviderCentre();
    await updateAcceptStatus('instant');
    await providerCentreStore.loadProviderCentre();
    expect(providerCentreStore.data?.profile?.acceptStatus).toBe('instant');
    await earlier;
  });

  test('data that arrives after signing out is dropped', async () => {
    const load = providerCentreStore.loadProviderCentre().catch(() => undefined);
    await Promise.resolve();
    await session.discardSession();
    await load;
    expect(providerCentreStore).toMatchObject({ data: undefined, loading: false });
    await signIn(demoPhones.buyer);
    await expect(providerCentreStore.loadProviderCentre()).rejects.toThrow('档案不存在');
    expect(providerCentreStore.loading).toBe(false);
  });

  test('a disabled provider can see everything but change nothing', async () => {
    await signIn(demoPhones.secondProvider);
    sandbox.control.changeProvider({ phone: demoPhones.secondProvider, status: 'DISABLED' });
    const data = await own();
    expect(centreAccess(data)).toMatchObject({ disabled: true, locked: true, editable: false });
    await expect(updateAcceptStatus('busy')).rejects.toThrow('已停用');
    const { total } = await callApi('GET', '/app/providers/page', '获取大神列表', { readRow: (row) => row });
    expect(total).toBe(44);
  });
});

test('skill pictures keep their ids if one of them is missing', () => {
  const { profile } = readOperationsProfile({
    profile: { skillImageOssIds: [5, null, '1938475610293847561', 8], skillImageUrls: ['a', 'b', 'c', ''] },
  });
  expect(profile?.skillImages).toEqual([
    { ossId: '5', url: 'a' },
    { ossId: '1938475610293847561', url: 'c' },
  ]);
});

test.each([
  [{ packages: [{ id: 0 }] }, '套餐ID 格式异常'],
  [{ authorizations: [{ id: 1 }] }, '游戏ID 格式异常'],
  [{ shop: { media: [{ url: 'a' }] } }, '店铺媒体ID 格式异常'],
  [{ shop: { tags: 'a' } }, '主页标签 格式异常'],
  [[], '大神运营资料格式异常'],
])('%j is rejected', (data, message) => {
  expect(() => readOperationsProfile(data)).toThrow(message);
});

const authorizations = (...entries: [gameId: number, status: string][]) =>
  readOperationsProfile({
    authorizations: entries.map(([gameId, status], index) => ({ id: index + 1, gameId, status })),
  }).authorizations;

test.each([
  ['the selected ones, at most three', ['5', '9', '7', '3'], '3', ['5', '9', '7']],
  ['the main game', ['4'], '7', ['7']],
  ['the first game', [], '4', ['3']],
])('games on the card: %s', (_, displayGameIds, primaryGameId, shown) => {
  const served = authorizations(
    [3, 'ACTIVE'],
    [4, 'REJECTED'],
    [5, 'PENDING'],
    [7, 'SUSPENDED'],
    [9, 'ACTIVE'],
  );
  expect(defaultDisplayGames({ displayGameIds, primaryGameId }, served)).toEqual(shown);
});

test('the next step towards a complete page', () => {
  const read = (shop: object): ProviderOperationsProfile => readOperationsProfile({ shop });
  expect(nextSetupTask(read({}))?.key).toBe('publish');
  const started = read({ status: 'published', coverAssetId: 'default', tags: ['准时'] });
  expect([nextSetupTask(started)?.key, homeCompleteness(started)]).toEqual(['cover', 40]);
  expect(nextSetupTask(read({ status: 'PUBLISHED', coverAssetId: 'default', coverOssId: 7 }))?.key).toBe(
    'media',
  );
});

test('if the catalogue does not know a game, its regions come from the provider', () => {
  const [served] = authorizations([3, 'ACTIVE']);
  expect(zoneOptionsOf({ ...served!, zoneIds: ['1', '2'], zoneNames: ['北区'] })).toMatchObject([
    { id: '1', name: '北区' },
    { id: '2', name: '2' },
  ]);
});
