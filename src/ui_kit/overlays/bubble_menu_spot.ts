import { within } from '@/core/values/numbers';
import type { Box, Size } from './floating_menu';

/** Keeps the arrow away from the menu's rounded ends. */
const ARROW_INSET = 26;

export interface BubbleAnchor {
  /** The position of the long press. */
  anchor: { x: number; y: number };
  /** The pressed element. The menu is aligned with its left edge. */
  target?: Box;
}

/** Places a menu above the finger if it fits there, otherwise below. The height includes the arrow. */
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
