import { observer } from 'mobx-react-lite';
import {
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useReducer,
  useRef,
  useState,
} from 'react';
import { Virtualizer } from 'virtua';
import { FaultBoundary } from '../navigation';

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
  /** Rows that arrive above the others leave them where they are. */
  holdsPlace?: boolean;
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
}: RowsInSightProps<Row>) {
  const box = useRef<HTMLDivElement>(null);
  const top = useTopWithin(box);
  const { drawn, hasNewAbove } = useNewAbove(rows, keyOf, holdsPlace);
  return (
    // The library would ignore taps until shortly after the scrolling has ended.
    <div ref={box} className={`*:pointer-events-auto! ${className}`}>
      <Virtualizer
        data={drawn}
        scrollRef={scroller}
        startMargin={top}
        keepMounted={FIRST_ROWS}
        // Only the guess: a size given by `itemSize` would never be corrected by what was measured.
        cache={[[], rowHeight]}
        shift={hasNewAbove}
      >
        {(item, index) => (
          <FaultBoundary key={keyOf(item) ?? index} instead={<BrokenRow />}>
            <RowSlot item={item} index={index} gap={gap} row={row} />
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
}: {
  item: Row;
  index: number;
  gap: number;
  row: (item: Row, index: number) => ReactNode;
}) {
  return <div style={{ paddingBottom: gap }}>{row(item, index)}</div>;
});

const BrokenRow = () => <p className="py-14 text-center text-12 text-tertiary">[暂不支持的内容]</p>;

export const ownId = (item: unknown) => (item as { id?: string | number } | null)?.id;

/**
 * Whether rows have come above the first one that must not move it. The library leaves the old rows where they are by
 * as many as there are more than before. So those that fell out at the end stay for this one drawing.
 */
function useNewAbove<Row>(rows: readonly Row[], keyOf: (row: Row) => unknown, holdsPlace: boolean) {
  const before = useRef(rows);
  const [, drawAgain] = useReducer((count: number) => count + 1, 0);
  const old = before.current;
  const [first] = old;
  const above =
    !holdsPlace || rows === old || !first ? 0 : rows.findIndex((row) => keyOf(row) === keyOf(first));
  const hasNewAbove = above > 0;
  const fallen = hasNewAbove ? old.length + above - rows.length : 0;
  useLayoutEffect(() => {
    before.current = rows;
    if (fallen > 0) drawAgain();
  }, [rows, fallen]);
  if (fallen <= 0) return { drawn: rows, hasNewAbove };
  const known = new Set(rows.map(keyOf));
  return { drawn: [...rows, ...old.filter((row) => !known.has(keyOf(row))).slice(-fallen)], hasNewAbove };
}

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
