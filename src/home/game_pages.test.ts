import { expect, test } from 'vitest';
import type { GameCategory } from '@/games/game_catalogue';
import { builtInGames, splitHomeGames } from './game_pages';

const plain = builtInGames[1]!;
const games = (count: number): GameCategory[] =>
  Array.from({ length: count }, (_, index) => ({ ...plain, id: String(index) }));

test.each([
  [0, []],
  [9, [9]],
  [10, [9, 1]],
  [24, [10, 14]],
  [25, [10, 14, 1]],
])('the pages of %i games leave room for one more tile', (count, sizes) => {
  expect(splitHomeGames(games(count)).pages.map((page) => page.length)).toEqual(sizes);
});

test('featured games are listed separately in their own order, and the entries for all games are left out', () => {
  const featured = [3, 1, 2].map((sort) => ({
    ...plain,
    id: `f${sort}`,
    isFeatured: true,
    featuredSort: sort,
  }));
  const all = [
    { ...plain, id: ' HOT ' },
    { ...plain, id: '7', name: '全部' },
  ];
  const { featured: cards, pages } = splitHomeGames([...all, ...featured, ...games(2)]);
  expect(cards.map(({ id }) => id)).toEqual(['f1', 'f2', 'f3']);
  expect(pages.flat().map(({ id }) => id)).toEqual(['0', '1']);
});
