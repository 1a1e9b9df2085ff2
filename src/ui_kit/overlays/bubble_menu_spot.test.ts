import { expect, it } from 'vitest';
import { bubbleMenuSpot } from './bubble_menu_spot';

const safe = { left: 8, top: 52, right: 382, bottom: 800 };
const menu = { width: 200, height: 50 };
const target = { left: 60, top: 0, right: 300, bottom: 0 };

it.each([
  ['above the finger', { x: 150, y: 400 }, { left: 60, top: 348, isBelow: false, arrow: 90 }],
  ['below it near the top', { x: 150, y: 101 }, { left: 60, top: 103, isBelow: true, arrow: 90 }],
  ['inside the safe area', { x: 150, y: 102 }, { left: 60, top: 52, isBelow: false, arrow: 90 }],
  [
    'with the arrow clear of the round end',
    { x: 62, y: 400 },
    { left: 60, top: 348, isBelow: false, arrow: 26 },
  ],
])('is placed %s', (_, anchor, spot) => {
  expect(bubbleMenuSpot({ anchor, target }, menu, safe)).toEqual(spot);
});

it('starts at the finger if there is no target, and never leaves the screen', () => {
  expect(bubbleMenuSpot({ anchor: { x: 370, y: 400 } }, menu, safe)).toMatchObject({ left: 182, arrow: 174 });
  const low = { ...safe, bottom: 90 };
  expect(bubbleMenuSpot({ anchor: { x: 100, y: 80 } }, menu, low)).toMatchObject({ top: 52 });
});
