import { expect, test } from 'vitest';
import { firstLetter } from './first_letter';

test.each([
  [' 南枝', '南'],
  ['A 队', 'A'],
  ['👩‍🚀小满', '👩‍🚀'],
  ['e\u0301clair', 'e\u0301'],
  ['1️⃣ 号', '1️⃣'],
  [' ', '友'],
  ['南枝的店', '南枝', 2],
  ['喵👩‍🚀小满', '喵👩‍🚀', 2],
])('of "%s" shows "%s"', (name, letters, count = 1) => {
  expect(firstLetter(name, '友', count)).toBe(letters);
});
