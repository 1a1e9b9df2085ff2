/*
 * Checks the selection rules against a small catalogue that goes through the real reader, so raw
 * IDs, flags and sorting are covered too. The helper `select` builds a selection with given limits
 * and grants, and the tests then replay taps and compare remarks, wishes and the draft.
 */
import { expect, test } from 'vitest';
import type { ProviderEntitlement } from '@/member/centre/provider_entitlement';
import { type Direction, readApplication, readOnboardableGames } from './application';
import { DirectionSelection, draftOf } from './selection';

const kinds = (...types: string[]) =>
  types.map((serviceType) => ({ serviceType, onboardingEnabled: serviceType === 'CLOSED' ? 0 : 1 }));
/**
 * Deliberately mixed: one ID is text and one a number, and the array order is the reverse of
 * `sort`. The wishes below expect text IDs in the order 12, A3.
 */
const zones = [
  { id: 'A3', zoneName: '二区', sort: 2 },
  { id: 12, zoneName: '一区', sort: 1 },
];
const games = readOnboardableGames([
  { id: 1, gameName: '星陨', serviceTypes: kinds('COMPANION', 'COACHING'), zones },
  { id: 2, gameName: '零号', serviceTypes: kinds('COMPANION', 'CLOSED'), zones: zones.slice(1) },
  { id: 3, gameName: '方块', serviceTypes: kinds('COMPANION', 'COACHING') },
  {
    id: 4,
    gameName: '打烊',
    serviceTypes: [...kinds('CLOSED'), { onboardingEnabled: true, serviceType: 'X' }],
  },
]);
/**
 * The cast tells TypeScript that three games are left of the four; the first test confirms it. The
 * fourth is dropped although its type X is flagged as enabled.
 */
const [star, zero, cube] = games as [(typeof games)[0], (typeof games)[0], (typeof games)[0]];

/**
 * Without `limits` the entitlement stays undefined, which stands for limits that are not loaded
 * yet.
 */
function select(limits?: [maxGames: number, maxServicesPerGame: number], opened: Direction[] = []) {
  const selection = new DirectionSelection();
  const entitlement = limits && { maxGames: limits[0], maxServicesPerGame: limits[1] };
  selection.learn(games, entitlement as ProviderEntitlement | undefined);
  selection.setOpened(opened);
  return selection;
}
const opened = [{ gameId: '1', serviceType: 'COMPANION' }];
const chosen = (selection: DirectionSelection) => selection.draft.chosen;

test('only games and services that accept applications are offered', () => {
  expect(games.map(({ name, serviceTypes }) => [name, serviceTypes.length])).toEqual([
    ['星陨', 2],
    ['零号', 1],
    ['方块', 2],
  ]);
});

test('with a limit of one, another choice replaces the first, but not for existing providers', () => {
  // Star makes one game of one. Cube then finds the limit reached, but with nothing granted it
  // takes star's place instead of being refused.
  const selection = select([1, 1]);
  expect(selection.toggleGame(star)).toBeUndefined();
  expect(selection.toggleGame(cube)).toEqual({ tone: 'info', text: '已切换为方块' });
  selection.toggleDirection(cube, 'COMPANION');
  expect(selection.toggleDirection(cube, 'COACHING')?.text).toBe('已切换为练');
  expect(chosen(selection)).toEqual([['3', ['COACHING']]]);

  // A limit of 0 is raised to 1, as the text of the warning shows. The granted game already fills
  // it, and because it is a grant, the new choice is refused rather than swapped in.
  const provider = select([0, 1], opened);
  expect(provider.toggleGame(cube)).toEqual({ tone: 'warning', text: '当前权益最多选择 1 个游戏' });
  expect(provider.toggleDirection(star, 'COACHING')?.text).toBe('每个游戏最多选择 1 个服务');
  expect(chosen(provider)).toEqual([]);
});

test('selected games are kept while the limits are unknown, and when they turn out lower', () => {
  const selection = select();
  selection.toggleGame(star);
  expect(selection.toggleGame(cube)).toBeUndefined();
  // The lower limit arrives after two games were selected. Both stay, and a third is refused: two
  // held games are more than the one that could be replaced.
  selection.learn(games, { maxGames: 1, maxServicesPerGame: 1 } as ProviderEntitlement);
  expect(selection.toggleGame(zero)?.tone).toBe('warning');
  expect(chosen(selection).map(([gameId]) => gameId)).toEqual(['1', '3']);
});

test('existing services cannot be removed, and an unfinished addition does not block the form', () => {
  const selection = select([2, 2], opened);
  expect(selection.toggleGame(star)?.text).toContain('已有游戏不可移除');
  expect(selection.toggleDirection(star, 'COMPANION')?.text).toContain('已开通');
  // Selecting and deselecting removes star from the new choices altogether. If it stayed with an
  // empty list, `fault` would go on asking for a direction.
  selection.toggleDirection(star, 'COACHING');
  selection.toggleDirection(star, 'COACHING');
  // Cube is now selected without a direction, which is what `fault` reports next.
  selection.toggleGame(cube);
  expect(selection.fault).toBe('请为每个游戏至少选择一个服务方向');
  selection.toggleDirection(cube, 'COACHING');
  // Cube has no regions, so none are asked for.
  expect(selection.fault).toBeUndefined();
  expect(selection.chosenGames).toEqual([star, cube]);
  // Star is among chosenGames through its grant, but the summary names new directions alone.
  expect(selection.summary).toBe('已选：方块 · 练');
});

test('a single region is preselected, and selected regions return with their service', () => {
  const selection = select([2, 2]);
  const direction = { gameId: '1', serviceType: 'COMPANION' };
  // Choosing a direction also selects its game, so toggleGame is not needed first. Zero has a
  // single region, so the fault below names star, which has two.
  selection.toggleDirection(zero, 'COMPANION');
  selection.toggleDirection(star, 'COMPANION');
  expect(selection.fault).toBe('请为「星陨 · 陪」勾选至少一个能接的区服');
  selection.setZones(direction, new Set(['A3', '12']));
  // Off and on again: star moves to the end of the wishes, where it already was, and its regions
  // come back in catalogue order, 12 before A3, not in the order they were set.
  selection.toggleDirection(star, 'COMPANION');
  selection.toggleDirection(star, 'COMPANION');
  expect(selection.wishes).toEqual([
    { gameId: '2', serviceType: 'COMPANION', zoneIds: ['12'] },
    { ...direction, zoneIds: ['12', 'A3'] },
  ]);
});

test('a new application starts with the previous one, without what is no longer available', () => {
  const application = readApplication({
    id: 9,
    intents: [
      { gameId: 1, serviceType: 'COMPANION' },
      { gameId: 1, serviceType: 'COACHING', zoneIds: ['gone', 12] },
      { gameId: 2, serviceType: 'COACHING' },
      { gameId: 8, serviceType: 'COMPANION' },
    ],
  });
  // The record has no status, and the reader fills in this one.
  expect(application.status).toBe('WAITING_ASSIGNMENT');
  const selection = select([3, 2], opened);
  selection.prefill(draftOf(application.intents));
  // One of four intents survives: COMPANION for game 1 is granted already, game 2 does not offer
  // COACHING, and game 8 is not in the catalogue. The region "gone" is dropped when the wishes are
  // built.
  expect(selection.wishes).toEqual([{ gameId: '1', serviceType: 'COACHING', zoneIds: ['12'] }]);
  // A record with a single intentGameId instead of a list is read as one pending intent.
  expect(readApplication({ id: 9, intentGameId: 12 }).intents).toMatchObject([
    { gameId: '12', serviceType: '', reviewStatus: 'PENDING' },
  ]);
});
