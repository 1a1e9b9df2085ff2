import { expect, test } from 'vitest';
import { firstLetter } from './first_letter';

test.each([
  [' 南枝', '南'],
  ['A 队', 'A'],
  ['👩‍🚀小满', '👩‍🚀'],
  ['e\u0301clair', 'e\u0301'],
  ['1️⃣ 号', '1️⃣'],
  [' ', '友'],
])('of "%s" shows "%s"', (name, letter) => {
  expect(firstLetter(name, '友')).toBe(letter);
});
