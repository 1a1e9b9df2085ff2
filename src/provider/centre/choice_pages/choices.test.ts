import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { fetchProviderEntitlement } from '@/member/centre/provider_entitlement';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../../sandbox/accounts';
import type { Sandbox } from '../../../../sandbox/server';
import { loadOperationsProfile } from '../provider_centre_store';
import { readOperationsProfile } from '../provider_record';
import { DisplayGamesScreen } from './display_games_screen';
import { RetainDirectionsScreen } from './retain_directions_screen';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn(demoPhones.provider);
});
afterAll(() => sandbox.stop());
beforeEach(() => {
  toasts.current = undefined;
});

const directions = (...entries: [gameId: number, serviceType: string][]) =>
  readOperationsProfile({
    authorizations: entries.map(([gameId, serviceType], index) => ({
      id: index + 1,
      gameId,
      serviceType,
      status: 'ACTIVE',
    })),
  }).authorizations;

test('one to three games are shown, in the order of selection', async () => {
  const { profile } = await loadOperationsProfile();
  const served = directions(
    [5, 'COMPANION'],
    [5, 'COACHING'],
    [7, 'COMPANION'],
    [9, 'COMPANION'],
    [11, 'COMPANION'],
  );
  const screen = new DisplayGamesScreen(
    new ScreenScope(),
    { ...profile!, displayGameIds: ['7', '9', '11'] },
    served,
  );
  expect(screen.games).toHaveLength(4);
  screen.toggle('5');
  expect(toasts.current?.text).toBe('最多同时展示 3 个游戏');
  screen.toggle('7');
  screen.toggle('7');
  expect(screen.selected).toEqual(['9', '11', '7']);

  for (const id of screen.selected) screen.toggle(id);
  expect(await screen.save()).toBe(false);
  expect(toasts.current?.text).toBe('请至少选择一个展示游戏');

  screen.selected = [profile!.displayGameIds.at(-1)!];
  expect(await screen.save()).toBe(true);
  expect((await loadOperationsProfile()).profile?.displayGameIds).toEqual(screen.selected);
});

test.each([
  ['one game, two services each', [1, 2], ['1', '2'], '最多保留 1 个游戏'],
  ['one service of each game', [2, 1], ['1', '3'], '每个游戏最多保留 1 个服务'],
  ['nothing', [0, 0], [], '最多保留 0 个游戏'],
])(
  'of three services, the membership keeps %s',
  async (_, [targetMaxGames, targetMaxServicesPerGame], kept, refusal) => {
    const services = directions([3, 'COMPANION'], [3, 'COACHING'], [4, 'COMPANION']);
    const grace = {
      id: '1',
      version: 1,
      targetMaxGames: targetMaxGames!,
      targetMaxServicesPerGame: targetMaxServicesPerGame!,
    };
    const screen = new RetainDirectionsScreen(new ScreenScope(), grace, services);
    expect(screen.selected.map(({ id }) => id)).toEqual(kept);
    screen.toggle(services.find((service) => !screen.isSelected(service))!);
    expect(toasts.current?.text).toBe(refusal);
    for (const service of screen.selected) screen.toggle(service);
    expect(await screen.save()).toBe(false);
    expect(toasts.current?.text).toBe('至少保留一个服务方向');
  },
);

test('the services to keep can be changed, even from a page opened before the last change', async () => {
  sandbox.control.changeMember({ phone: demoPhones.provider, vipLevel: 0 });
  const { authorizations } = await loadOperationsProfile();
  const { grace } = await fetchProviderEntitlement();
  const open = () => new RetainDirectionsScreen(new ScreenScope(), grace!, authorizations);
  const [first, other] = [open(), open()];
  const [wished] = authorizations.filter((one) => !first.isSelected(one));
  for (const service of [...first.selected, wished!]) first.toggle(service);
  expect(await first.save()).toBe(true);
  expect(open().selected).toEqual([wished]);
  expect(await other.save()).toBe(true);
});
