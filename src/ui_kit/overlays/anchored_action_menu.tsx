import { within } from '@/core/values/numbers';
import { Tappable } from '../basics/tappable';
import { type PageView, page, push } from '../navigation';
import { type Box, FloatingMenu, type MenuItem, type Size } from './floating_menu';

interface ActionMenuParams {
  /** Where the button stands that the menu hangs from. */
  anchor: Box;
  items: readonly MenuItem[];
}

const GAP = 6;

/** Under the button, on the side where it stands; above it when there is no room below. */
function hangFrom(anchor: Box, { width, height }: Size, safe: Box) {
  const isOnRight = anchor.left + anchor.right > safe.left + safe.right;
  const below = anchor.bottom + GAP;
  const top = below + height <= safe.bottom ? below : anchor.top - GAP - height;
  return {
    left: within(isOnRight ? anchor.right - width : anchor.left, safe.left, safe.right - width),
    top: within(top, safe.top, safe.bottom - height),
  };
}

const AnchoredActionMenu: PageView<ActionMenuParams, string> = ({ anchor, items, close }) => (
  <FloatingMenu place={(menu, safe) => hangFrom(anchor, menu, safe)}>
    {() => (
      <div className="scroll-y max-h-[70dvh] min-w-148 rounded-16 border bg-surface py-6 shadow-float">
        {items.map(({ id, label, icon: Drawing, destructive }) => (
          <Tappable
            key={id}
            role="menuitem"
            press="tint"
            className={`flex min-h-44 w-full items-center gap-10 px-16 text-left text-14 font-semibold ${destructive ? 'text-danger' : ''}`}
            onTap={() => close(id)}
          >
            <Drawing className="size-18 shrink-0" />
            <span className="min-w-0 truncate">{label}</span>
          </Tappable>
        ))}
      </div>
    )}
  </FloatingMenu>
);

const actionMenu = page(() => AnchoredActionMenu, 'overlay');

/** Hangs a menu from a button and answers with the chosen item's id. */
export const showActionMenu = (button: Element, items: readonly MenuItem[]) =>
  push(actionMenu, { anchor: button.getBoundingClientRect(), items });
