import { when } from 'mobx';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { youthMode } from '@/youth_mode/youth_mode';
import type { Sandbox } from '../../../sandbox/server';
import { GroupsTabScreen } from './groups_tab_screen';

let sandbox: Sandbox;
let screen: GroupsTabScreen;
beforeAll(async () => {
  sandbox = await connectSandbox();
  sandbox.control.youthRules({ curfewStart: '00:00', curfewEnd: '00:00' });
  await signIn();
});
afterAll(() => sandbox.stop());
beforeEach(() => {
  toasts.hide();
  screen = new GroupsTabScreen(new ScreenScope());
  return () => screen.scope.close();
});

const settled = () => when(() => !screen.community.groups.isRefreshing && screen.community.games.length > 0);
const shownGames = () => new Set(screen.community.groups.rows.map(({ gameName }) => gameName));

test('the tab shows ten groups, and all games again once the last group of a game is dissolved', async () => {
  screen.load();
  await settled();
  expect(screen.community.groups.rows).toHaveLength(10);
  const game = screen.community.games[1]!;
  screen.community.choose(game.gameId);
  await settled();
  expect([...shownGames()]).toEqual([game.gameName]);

  for (const { groupNo } of screen.community.groups.rows) sandbox.control.dissolveGroup({ groupNo });
  await screen.refresh();
  await when(() => screen.community.gameId === '');
  await settled();
  expect(shownGames().size).toBeGreaterThan(1);
});

test('a refresh reports its result and keeps the old groups if it fails', async () => {
  screen.load();
  await settled();
  await screen.refresh();
  expect(toasts.current?.text).toBe('刷新成功');
  sandbox.control.refuse({ path: '/app/group/community', msg: '服务繁忙', times: 1 });
  await screen.refresh();
  expect(toasts.current?.text).toBe('服务繁忙');
  expect(screen.community.groups.rows).toHaveLength(10);
});

test('youth mode hides public groups until it ends', async () => {
  await youthMode.enable('2468', '2468');
  screen.load();
  await screen.refresh();
  expect([screen.hasGroups, screen.community.groups.isLoaded]).toEqual([false, false]);
  await youthMode.disable('2468');
  await when(() => screen.community.groups.isLoaded);
});
