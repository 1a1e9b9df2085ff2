import { expect, test } from 'vitest';
import { pickDistinctAssets } from './media_preparation';

test.each([
  [2, ['a', 'b', 'b', 'c', 'd'], ['b', 'c']],
  [9, [undefined, 'a', undefined], [undefined, undefined]],
  [0, ['b'], []],
])('takes at most %i of %j beside "a"', (limit, picked, kept) => {
  expect(pickDistinctAssets(limit, picked, ['a', undefined], (key) => key)).toEqual(kept);
});
