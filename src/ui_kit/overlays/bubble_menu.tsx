import type { ReactNode } from 'react';
import { Tappable } from '../basics/tappable';
import { type PageView, page, push } from '../navigation';
import { type BubbleAnchor, bubbleMenuSpot } from './bubble_menu_spot';
import { FloatingMenu, type MenuItem } from './floating_menu';
import { PopIn } from './pop_in';

interface BubbleMenuParams extends BubbleAnchor {
  items: readonly MenuItem[];
}

interface BubblePanelProps {
  /** Undefined while the menu is being measured. */
  spot: { isBelow: boolean; arrow: number } | undefined;
  children: ReactNode;
}

/** The background of a menu, with an arrow that points to its target. */
export const BubblePanel = ({ spot, children }: BubblePanelProps) => (
  <div data-testid="kelvaro-bubble-menu-pill" className={spot?.isBelow ? 'pt-8' : 'pb-8'}>
    <div className="relative flex min-h-42 items-center rounded-14 bg-surface shadow-float">{children}</div>
    <span
      className={`absolute size-12 -translate-x-1/2 rotate-45 rounded-[3px] bg-surface ${spot?.isBelow ? 'top-3' : 'bottom-3'}`}
      style={{ left: spot?.arrow }}
    />
  </div>
);

const BubbleMenuOverlay: PageView<BubbleMenuParams, string> = ({ items, anchor, target, close }) => (
  <FloatingMenu place={(menu, safe) => bubbleMenuSpot({ anchor, target }, menu, safe)}>
    {(spot) => (
      <BubblePanel spot={spot}>
        {items.map(({ id, label, icon: Drawing, destructive }, index) => (
          <PopIn
            key={id}
            index={index}
            count={items.length}
            className="relative min-w-0 not-first:before:absolute not-first:before:top-12 not-first:before:h-18 not-first:before:border-l"
          >
            <Tappable
              role="menuitem"
              className={`flex min-h-42 w-full items-center justify-center gap-5 px-12 text-13 font-semibold ${destructive ? 'text-danger' : ''}`}
              onTap={() => close(id)}
            >
              <Drawing className="size-16 shrink-0" />
              <span className="truncate">{label}</span>
            </Tappable>
          </PopIn>
        ))}
      </BubblePanel>
    )}
  </FloatingMenu>
);

const bubbleMenu = page(() => BubbleMenuOverlay, 'overlay');

/** Shows a few actions next to the finger and returns the id of the chosen one. */
export async function showBubbleMenu(params: BubbleMenuParams): Promise<string | undefined> {
  return params.items.length ? push(bubbleMenu, params) : undefined;
}
