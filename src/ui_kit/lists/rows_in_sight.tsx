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
import { useShiftGuard } from './shift_guard';

/** These stand at once. For the others the library has to measure first, which takes another drawing. */
const FIRST_ROWS = [0, 1, 2];

interface RowsInSightProps<Row> {
  rows: readonly Row[];
  row: (row: Row, index: number) => ReactNode;
  keyOf: (row: Row) => string | number | undefined;
  gap: number;
  /** About how high a row is with its gap. Too small a guess builds rows that nobody sees. */
  rowHeight: number;
  className: string;
  scroller: RefObject<HTMLElement | null>;
  /** Names the list whose rows stay where they are when others arrive above them. */
  holdsPlace?: string | boolean;
  /** Disables a row that was removed from the list. */
  isLeaving?: (row: Row) => boolean;
}

/** Draws the rows near the window of the scroller, wherever in it they begin. */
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
  const before = useRef({ first: keyOf(rows[0]!), holdsPlace });
  const isSameList = holdsPlace !== false && holdsPlace === before.current.holdsPlace;
  const hasNewAbove = isSameList && rows.findIndex((row) => keyOf(row) === before.current.first) > 0;
  useLayoutEffect(() => {
    before.current = { first: keyOf(rows[0]!), holdsPlace };
  });
  const guard = useShiftGuard(rows, box, isSameList);
  return (
    // The library would ignore taps until shortly after the scrolling has ended.
    <div ref={box} onClickCapture={guard} className={`*:pointer-events-auto! ${className}`}>
      <Virtualizer
        data={rows}
        scrollRef={scroller}
        startMargin={top}
        keepMounted={FIRST_ROWS}
        // Only the guess: a size given by `itemSize` would never be corrected by what was measured.
        cache={[[], rowHeight]}
        shift={hasNewAbove}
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

/** Whatever a row reads while it is drawn redraws that row alone. */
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

/** How far below the start of the scroller the rows begin; blocks above them may grow at any time. */
function useTopWithin(box: RefObject<HTMLElement | null>) {
  const [top, setTop] = useState(0);
  useLayoutEffect(() => {
    const rows = box.current;
    const content = rows?.closest('.scroll-y > *');
    const scroller = content?.parentElement;
    if (!rows || !scroller) return;
    // At once, though the list has no ref to its scroller yet: rows for a whole screen would be drawn and thrown away.
    const measure = () => setTop(offsetWithin(scroller, rows));
    measure();
    // Any growth above the rows makes all of the content grow.
    const sizes = new ResizeObserver(measure);
    sizes.observe(content);
    return () => sizes.disconnect();
  }, [box]);
  return top;
}

/** Where an element stands, however far things are scrolled or drawn aside at the moment. */
function offsetWithin(outer: HTMLElement, element: HTMLElement): number {
  const { offsetParent, offsetTop } = element;
  const isInside = offsetParent instanceof HTMLElement && offsetParent !== outer;
  return offsetTop + (isInside ? offsetWithin(outer, offsetParent) : 0);
}

interface EndMarkProps {
  onNear: () => unknown;
  /** Asked again after every change, as one page may not fill the screen. */
  count: number;
  scroller: RefObject<HTMLElement | null>;
}

/** Stands behind the last row and tells when it is less than 240 px away. */
export function EndMark({ onNear, count, scroller }: EndMarkProps) {
  const mark = useRef<HTMLDivElement>(null);
  const tellNear = useEffectEvent(onNear);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new watch reports the present place at once
  useEffect(() => {
    const watch = new IntersectionObserver(([entry]) => entry?.isIntersecting && tellNear(), {
      root: scroller.current,
      rootMargin: '0px 0px 240px',
    });
    if (mark.current) watch.observe(mark.current);
    return () => watch.disconnect();
  }, [count, scroller]);
  return <div ref={mark} />;
}
