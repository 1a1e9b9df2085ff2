import { within } from '@/core/values/numbers';
import type { Box, Size } from './floating_menu';

/** The arrow stays clear of the pill's round ends. */
const ARROW_INSET = 26;

export interface BubbleAnchor {
  /** Where the long press happened. */
  anchor: { x: number; y: number };
  /** What was pressed; the menu begins at its left edge. */
  target?: Box;
}

/** Places a menu above the finger when it fits there, else below it. Its height includes the arrow's. */
export function bubbleMenuSpot({ anchor, target }: BubbleAnchor, { width, height }: Size, safe: Box) {
  const fitsAbove = anchor.y - height >= safe.top;
  const fitsBelow = anchor.y + height <= safe.bottom;
  const isBelow = !fitsAbove && (fitsBelow || anchor.y <= (safe.top + safe.bottom) / 2);
  const top = isBelow ? anchor.y + 2 : anchor.y - 2 - height;

  const start = target && target.right > target.left ? target.left : anchor.x;
  const left = within(start, safe.left, safe.right - width);
  return {
    left,
    top: within(top, safe.top, safe.bottom - height),
    isBelow,
    arrow: within(anchor.x - left, ARROW_INSET, width - ARROW_INSET),
  };
}
