import { observer } from 'mobx-react-lite';
import {
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Virtualizer } from 'virtua';
import { FaultBoundary } from '../navigation';
import { useScrollAnchor } from './steady_rows/scroll_anchor';
import { useShiftGuard } from './steady_rows/shift_guard';

/** Rendered at once. The other rows need a measurement first, and so a second render. */
const FIRST_ROWS = [0, 1, 2];

interface RowsInSightProps<Row> {
  rows: readonly Row[];
  row: (row: Row, index: number) => ReactNode;
  keyOf: (row: Row) => string | number | undefined;
  gap: number;
  /** The estimated height of a row with its gap. If it is too small, invisible rows are rendered. */
  rowHeight: number;
  className: string;
  scroller: RefObject<HTMLElement | null>;
  /** Names the list whose rows stay where they are when others arrive above them. */
  holdsPlace?: string | boolean;
  /** Disables a row that was removed from the list. */
  isLeaving?: (row: Row) => boolean;
}

/** Renders the rows near the visible part of the scroller. Other content may come before them. */
export function RowsInSight<Row>({
  rows,
  row,
  keyOf,
  gap,
  rowHeight,
  className,
  scroller,
  holdsPlace = false,
  isLeaving = () => false,
}: RowsInSightProps<Row>) {
  const box = useRef<HTMLDivElement>(null);
  const top = useTopWithin(box);
  const anchor = useScrollAnchor(rows, keyOf, holdsPlace, scroller);
  const guard = useShiftGuard(rows, box);
  return (
    // The library would ignore taps until shortly after the scrolling has ended.
    <div ref={box} onClickCapture={guard} className={`*:pointer-events-auto! ${className}`}>
      <Virtualizer
        {...anchor}
        data={rows}
        scrollRef={scroller}
        startMargin={top}
        keepMounted={FIRST_ROWS}
        // Not `itemSize`, which would never be corrected by measurements.
        cache={[[], rowHeight]}
      >
        {(item, index) => (
          <FaultBoundary key={keyOf(item) ?? index} instead={<BrokenRow />}>
            <RowSlot item={item} index={index} gap={gap} row={row} isLeaving={isLeaving(item)} />
          </FaultBoundary>
        )}
      </Virtualizer>
    </div>
  );
}

/** Observes each row separately, so that a change renders only that row. */
const RowSlot = observer(function RowSlot<Row>({
  item,
  index,
  gap,
  row,
  isLeaving,
}: {
  item: Row;
  index: number;
  gap: number;
  row: (item: Row, index: number) => ReactNode;
  isLeaving: boolean;
}) {
  return (
    <div inert={isLeaving} className={isLeaving ? 'opacity-45' : ''} style={{ paddingBottom: gap }}>
      {row(item, index)}
    </div>
  );
});

const BrokenRow = () => <p className="py-14 text-center text-12 text-tertiary">[暂不支持的内容]</p>;

export const ownId = (item: unknown) => (item as { id?: string | number } | null)?.id;

/** Measures how far below the start of the scroller the rows begin. The blocks above them may grow at any time. */
function useTopWithin(box: RefObject<HTMLElement | null>) {
  const [top, setTop] = useState(0);
  useLayoutEffect(() => {
    const rows = box.current;
    const content = rows?.closest('.scroll-y > *');
    const scroller = content?.parentElement;
    if (!rows || !scroller) return;
    // Measured before the first paint, or a screenful of rows would be rendered in vain.
    const measure = () => setTop(offsetWithin(scroller, rows));
    measure();
    // When a block above the rows grows, the whole content grows.
    const sizes = new ResizeObserver(measure);
    sizes.observe(content);
    return () => sizes.disconnect();
  }, [box]);
  return top;
}

/** The offset of an element, independent of scrolling and transforms. */
function offsetWithin(outer: HTMLElement, element: HTMLElement): number {
  const { offsetParent, offsetTop } = element;
  const isInside = offsetParent instanceof HTMLElement && offsetParent !== outer;
  return offsetTop + (isInside ? offsetWithin(outer, offsetParent) : 0);
}

interface EndMarkProps {
  onNear: () => unknown;
  /** Checked again after every change, as one page may not fill the screen. */
  count: number;
  scroller: RefObject<HTMLElement | null>;
}

/** Reports when the end of the list is less than 240 px away. */
export function EndMark({ onNear, count, scroller }: EndMarkProps) {
  const mark = useRef<HTMLDivElement>(null);
  const tellNear = useEffectEvent(onNear);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new observer reports the current position at once
  useEffect(() => {
    // A busy browser reports several changes at once, the oldest first.
    const watch = new IntersectionObserver(
      (changes) => changes.some(({ isIntersecting }) => isIntersecting) && tellNear(),
      { root: scroller.current, rootMargin: '0px 0px 240px' },
    );
    if (mark.current) watch.observe(mark.current);
    return () => watch.disconnect();
  }, [count, scroller]);
  return <div ref={mark} />;
}
