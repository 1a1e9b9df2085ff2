import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { flushSync } from 'react-dom';
import { Tappable } from '@/ui_kit/basics/tappable';
import { slide, useGesture } from '@/ui_kit/gestures';
import { lightHaptic } from '@/ui_kit/theme/haptics';
import HandleIcon from '~icons/ic/round-drag-handle';
import { EdgeScroll } from './edge_scroll';

interface SortableRowsProps<Row> {
  rows: readonly Row[];
  keyOf: (row: Row) => string;
  /** Renders a row with its drag handle. */
  children: (row: Row, handle: ReactNode) => ReactNode;
  /** Must show the new order synchronously. */
  onSort: (rows: readonly Row[]) => void;
}

const GAP = 8;
const SETTLE_MS = 180;

const middleOf = ({ offsetTop, offsetHeight }: HTMLElement) => offsetTop + offsetHeight / 2;

/** A list whose rows are sorted by dragging their handles. Rows may differ in height. */
export function SortableRows<Row>({ rows, keyOf, children, onSort }: SortableRowsProps<Row>) {
  const list = useRef<HTMLDivElement>(null);
  const elements = () => [...list.current!.children] as HTMLElement[];

  /** Returns the index at which a row lands after being dragged by `dy`. */
  const placeAfter = (held: HTMLElement, dy: number) =>
    elements().filter((row) => row !== held && middleOf(row) < middleOf(held) + dy).length;

  /** Moves the held row, and the other rows out of its way. */
  const drag = (held: HTMLElement, dy: number) => {
    const from = elements().indexOf(held);
    const to = placeAfter(held, dy);
    const room = held.offsetHeight + GAP;
    held.dataset.held = '';
    slide(held, `translateY(${dy}px)`, 0);
    for (const [index, row] of elements().entries()) {
      const way = index > from && index <= to ? -room : index < from && index >= to ? room : 0;
      if (row !== held) slide(row, way ? `translateY(${way}px)` : '', SETTLE_MS);
    }
  };

  const drop = (held: HTMLElement, dy: number) => {
    const from = elements().indexOf(held);
    const to = placeAfter(held, dy);
    const { top } = held.getBoundingClientRect();
    for (const row of elements()) slide(row, '', 0);
    move(from, to);
    // Animates the row from the finger to its new position.
    slide(held, `translateY(${top - held.getBoundingClientRect().top}px)`, 0);
    held.getBoundingClientRect();
    slide(held, '', SETTLE_MS);
    delete held.dataset.held;
  };

  const move = (from: number, to: number) => {
    const row = rows[from];
    if (!row || from === to || to < 0 || to >= rows.length) return;
    flushSync(() => onSort(rows.toSpliced(from, 1).toSpliced(to, 0, row)));
  };

  return (
    <div ref={list} className="relative flex flex-col" style={{ gap: GAP }}>
      {rows.map((row, index) => (
        <div
          key={keyOf(row)}
          data-sortable
          className="relative rounded-14 outline-accent/40 data-held:z-1 data-held:outline"
        >
          {children(row, <Handle onDrag={drag} onDrop={drop} onStep={(way) => move(index, index + way)} />)}
        </div>
      ))}
    </div>
  );
}

interface HandleProps {
  onDrag: (row: HTMLElement, dy: number) => void;
  onDrop: (row: HTMLElement, dy: number) => void;
  /** Moves the row by one position, with the keyboard. */
  onStep: (way: -1 | 1) => void;
}

function Handle({ onDrag, onDrop, onStep }: HandleProps) {
  const handle = useRef<HTMLButtonElement>(null);
  const edge = useRef<EdgeScroll>(undefined);
  /** The list item that contains the handle. */
  const row = () => handle.current!.closest<HTMLElement>('[data-sortable]')!;
  const grab = useGesture(
    {
      take: () => {
        lightHaptic();
        const held = row();
        edge.current = new EdgeScroll(held, (dy) => onDrag(held, dy));
        return true;
      },
      move: ({ y, dy }) => edge.current?.follow(y, dy),
      end: ({ dy }, cancelled) => {
        const scrolled = edge.current?.stop() ?? 0;
        onDrop(row(), cancelled ? 0 : dy + scrolled);
      },
    },
    handle,
  );
  const step = (event: KeyboardEvent) => {
    const way = event.key === 'ArrowUp' ? -1 : event.key === 'ArrowDown' ? 1 : undefined;
    if (!way) return;
    event.preventDefault();
    onStep(way);
  };
  return (
    <Tappable
      ref={grab}
      label="拖动排序"
      quiet
      press="none"
      onTap={() => {}}
      onKeyDown={step}
      className="flex w-48 shrink-0 touch-none items-center justify-center self-stretch text-tertiary"
    >
      <HandleIcon className="size-22" />
    </Tappable>
  );
}
