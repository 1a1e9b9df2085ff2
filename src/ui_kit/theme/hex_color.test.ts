import { expect, it } from 'vitest';
import { parseHexColor } from './hex_color';

it.each([
  [' #22C55E ', '#22C55E'],
  ['0X8022C55E', '#22C55E80'],
  ['22c55e', '#22c55e'],
  ['#2C5', 'gray'],
  ['green', 'gray'],
  ['', 'gray'],
])('reads "%s" as %s', (text, colour) => {
  expect(parseHexColor(text, 'gray')).toBe(colour);
});
