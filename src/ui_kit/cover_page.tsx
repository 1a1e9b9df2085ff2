import {
  type CSSProperties,
  type ReactNode,
  type Ref,
  type UIEvent,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import BackIcon from '~icons/ic/round-arrow-back-ios-new';
import { MediaOverlayButton } from './basics/glass';
import { ScrollEdge } from './basics/scroll_edge';
import { PullHeader } from './lists/pull_headers';
import { keepIn, usePullToRefresh } from './lists/pull_to_refresh';
import { back } from './navigation';

/** The height of profile covers. It does not change with the keyboard. */
export const profileCoverHeight = () => Math.min(Math.max(screen.height * 0.28, 188), 250);

const MAX_STRETCH = 180;

interface CoverProps {
  /** Fills the cover area, for example with a picture and its shade. */
  cover: ReactNode;
  /** In pixels, or a CSS length if it includes the phone's status bar. */
  height: number | string;
  /** How far the content overlaps the cover. */
  overlap?: number;
  /** The content starts at the top, over the cover, which moves with the list. */
  isBehind?: boolean;
  /**
   * The buttons at the top. `isFilled` is true once the cover has scrolled away, and the bar has the page's
   * colour.
   */
  bar?: (isFilled: boolean) => ReactNode;
  /** Appears in the bar once the cover has scrolled away. */
  title?: string;
}

/** Passed to the list over the cover. */
export interface CoverFollower {
  onScroll: (event: UIEvent<HTMLDivElement>) => void;
  onPull: (height: number, ms: number) => void;
}

/**
 * A cover behind a list. It stretches when the list is pulled and scrolls away with it. The list starts below
 * a gap: `<PullToRefreshList {...follower} className="pt-(--cover-gap)" … />`.
 */
export function CoverFrame({
  cover,
  height,
  overlap = 0,
  isBehind = false,
  bar,
  title,
  children,
}: CoverProps & { children: (follower: CoverFollower) => ReactNode }) {
  const coverHeight = typeof height === 'number' ? `${height}px` : height;
  const layer = useRef<HTMLDivElement | null>(null);
  const top = useRef<HTMLDivElement>(null);
  const [isFilled, setIsFilled] = useState(false);

  const onPull = (pulled: number, ms: number) => {
    const { style } = layer.current!;
    style.transition = ms ? `height ${ms}ms var(--ease-out)` : 'none';
    // Content on the cover moves with the pull, so the cover follows without a limit.
    style.height = `calc(${coverHeight} + ${isBehind ? pulled : Math.min(pulled, MAX_STRETCH)}px)`;
  };
  // Changes only the cover's style, without rendering the page again.
  const onScroll = ({ target, currentTarget }: UIEvent<HTMLDivElement>) => {
    if (target !== currentTarget) return;
    const { scrollTop } = currentTarget;
    const { style, offsetHeight } = layer.current!;
    style.transform = `translateY(${-scrollTop}px)`;
    setIsFilled(scrollTop > offsetHeight - overlap - (top.current?.offsetHeight ?? 0));
  };

  return (
    <div
      className="relative isolate size-full overflow-hidden"
      style={{ '--cover-gap': isBehind ? '0px' : `calc(${coverHeight} - ${overlap}px)` } as CSSProperties}
    >
      <div
        ref={keepIn(layer)}
        className="absolute inset-x-0 top-0 -z-1 overflow-hidden"
        style={{ height: coverHeight }}
      >
        {cover}
      </div>
      {/* First in the reading order, though it is drawn on top. */}
      {bar && (
        <div
          ref={top}
          className={`absolute inset-x-0 top-0 z-2 pt-safe transition-colors ${
            isFilled ? 'bg-page-background' : 'pointer-events-none [&_button]:pointer-events-auto'
          }`}
        >
          <div className="relative flex h-56 items-center gap-10 px-16">
            {bar(isFilled)}
            {isFilled && title && (
              <h1 className="pointer-events-none absolute inset-x-108 truncate text-center text-16 font-black">
                {title}
              </h1>
            )}
          </div>
          {isFilled && <ScrollEdge />}
        </div>
      )}
      {children({ onScroll, onPull })}
    </div>
  );
}

/** The first button of a cover's `bar`. */
export const CoverBackButton = ({ isFilled, onTap = back }: { isFilled: boolean; onTap?: () => void }) => (
  <MediaOverlayButton icon={BackIcon} label="返回" onTap={onTap} overMedia={!isFilled} />
);

interface CoverPageProps extends CoverProps {
  /** Without it, a pull only stretches the cover. */
  onRefresh?: () => unknown;
  /** The element that scrolls. */
  ref?: Ref<HTMLDivElement>;
  children: ReactNode;
}

/** A long page under a cover. Pages with many rows use a `PullToRefreshList` in a `CoverFrame`. */
export const CoverPage = ({ onRefresh, ref, children, ...cover }: CoverPageProps) => (
  <CoverFrame {...cover}>
    {(follower) => (
      <CoveredContent {...follower} onRefresh={onRefresh} scrollerRef={ref}>
        {children}
      </CoveredContent>
    )}
  </CoverFrame>
);

function CoveredContent({
  onScroll,
  onPull,
  onRefresh,
  scrollerRef,
  children,
}: CoverFollower & Pick<CoverPageProps, 'onRefresh' | 'children'> & { scrollerRef: CoverPageProps['ref'] }) {
  const { mode, header, scroller, grab } = usePullToRefresh({
    onRefresh: onRefresh ?? (() => {}),
    armAt: onRefresh ? 72 : Number.POSITIVE_INFINITY,
    holdAt: 64,
    onPull,
  });
  useImperativeHandle(scrollerRef, () => scroller.current!, [scroller]);
  return (
    <>
      {onRefresh && (
        <div
          ref={keepIn(header)}
          className="absolute inset-x-0 top-0 flex h-0 items-center justify-center overflow-hidden [--text-color-tertiary:#ffffffb8]"
        >
          {mode !== 'idle' && <PullHeader mode={mode} />}
        </div>
      )}
      <div ref={grab} className="relative h-full scroll-y pt-(--cover-gap)" onScroll={onScroll}>
        {children}
      </div>
    </>
  );
}
