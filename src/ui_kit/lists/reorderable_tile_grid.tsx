import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { type Move, slide, useGesture } from '../gestures';
import { lightHaptic } from '../theme/haptics';

interface ReorderableTileGridProps<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => string;
  itemBuilder: (item: Item, index: number) => ReactNode;
  onReorder: (items: Item[]) => void;
  reorderEnabled: boolean;
  /** The last tile, which cannot be moved. */
  trailingTile?: ReactNode;
}

const HOLD_MS = 500;
const COLUMNS = 3;
const GAP = 6;

/** Square tiles in three columns, reordered by long press and drag. */
export function ReorderableTileGrid<Item>({
  items,
  keyOf,
  itemBuilder,
  onReorder,
  reorderEnabled,
  trailingTile,
}: ReorderableTileGridProps<Item>) {
  const grid = useRef<HTMLDivElement | null>(null);
  const held = useRef<HTMLDivElement>(null);
  const [heldKey, setHeldKey] = useState<string>();
  const heldIndex = items.findIndex((item) => keyOf(item) === heldKey);

  const moveItem = (from: number, to: number) => {
    const item = items[from];
    if (!item || from === to || to < 0 || to >= items.length) return;
    const rest = items.toSpliced(from, 1);
    onReorder(rest.toSpliced(to, 0, item));
  };

  /** Returns the index of the tile at a point, or -1 between tiles. */
  const tileAt = ({ x, y }: Move) => {
    const box = grid.current!.getBoundingClientRect();
    const step = (box.width + GAP) / COLUMNS;
    const column = Math.floor((x - box.left) / step);
    const row = Math.floor((y - box.top) / step);
    const side = step - GAP;
    const isInGap = (x - box.left) % step > side || (y - box.top) % step > side;
    return isInGap || row < 0 || column < 0 || column >= COLUMNS ? -1 : row * COLUMNS + column;
  };

  const grab = useGesture(
    {
      holdTime: HOLD_MS,
      hold: (move) => {
        const item = reorderEnabled ? items[tileAt(move)] : undefined;
        if (!item) return false;
        lightHaptic();
        setHeldKey(keyOf(item));
        return true;
      },
      move: ({ dx, dy }) => slide(held.current, `translate(${dx}px, ${dy}px)`, 0),
      end: (move, cancelled) => {
        setHeldKey(undefined);
        if (!cancelled) moveItem(heldIndex, tileAt(move));
      },
    },
    grid,
  );

  const moveByKey = (event: KeyboardEvent, index: number) => {
    const offset = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (!offset || !event.altKey || !reorderEnabled) return;
    event.preventDefault();
    moveItem(index, index + offset);
  };

  return (
    <div ref={grab} className="grid grid-cols-3 gap-6 select-none [-webkit-touch-callout:none]">
      {items.map((item, index) => {
        const isHeld = index === heldIndex;
        const tile = itemBuilder(item, index);
        return (
          // biome-ignore lint/a11y/noStaticElementInteractions: handles key events of the buttons in the tile
          <div
            key={keyOf(item)}
            className={`relative aspect-square ${isHeld ? 'z-10' : ''}`}
            onKeyDown={(event) => moveByKey(event, index)}
          >
            <div className={`size-full ${isHeld ? 'opacity-25' : ''}`}>{tile}</div>
            {isHeld && (
              <div ref={held} className="pointer-events-none absolute inset-0 will-change-transform">
                <div className="size-full scale-106 rounded-12 shadow-[0_8px_16px_#00000042]">{tile}</div>
              </div>
            )}
          </div>
        );
      })}
      {trailingTile && <div className="aspect-square">{trailingTile}</div>}
    </div>
  );
}
