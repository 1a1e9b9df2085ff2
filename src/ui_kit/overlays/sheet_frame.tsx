import { type ReactNode, useRef } from 'react';
import CloseIcon from '~icons/ic/round-close';
import { Tappable } from '../basics/tappable';
import { type Move, placeOf, slide, useGesture } from '../gestures';
import { back } from '../navigation';
import type { Icon } from '../theme/icon';

interface SheetIconButtonProps {
  icon: Icon;
  label: string;
  onTap: () => void;
}

/** A round button in a sheet's header. */
export const SheetIconButton = ({ icon: Drawing, label, onTap }: SheetIconButtonProps) => (
  <Tappable
    label={label}
    className="tap flex size-36 shrink-0 items-center justify-center rounded-full bg-page-background"
    onTap={onTap}
  >
    <Drawing className="size-18" />
  </Tappable>
);

/** Pixels. Low sheets need only 28 % of their height. */
const SHORT_PULL = 96;
/** Pixels per millisecond. */
const FLICK_SPEED = 0.7;
/** Pixels. A finger that moves up again by more than this keeps the sheet open. */
const TURN_BACK = 16;

/** Lets the user drag the sheet down to close it. A Back handler can keep it open. */
function useSheetPull(closesOnShortPull: boolean) {
  const sheet = useRef<HTMLDivElement>(null);
  const start = useRef(0);
  const lowest = useRef(0);
  const isFarEnough = ({ dy, vy }: Move) => {
    const height = sheet.current?.offsetHeight ?? 0;
    if (!closesOnShortPull) return dy + vy * 200 >= height / 2;
    const isPulled = dy > Math.min(SHORT_PULL, height * 0.28) && lowest.current - dy <= TURN_BACK;
    return isPulled || vy > FLICK_SPEED;
  };
  const pull = useGesture<HTMLDivElement>({
    take: ({ dx, dy }) => {
      if (!sheet.current) return false;
      start.current = placeOf(sheet.current).m42;
      lowest.current = 0;
      return start.current > 0 || dy > Math.abs(dx);
    },
    move: ({ dy }) => {
      lowest.current = Math.max(lowest.current, dy);
      slide(sheet.current, `translateY(${Math.max(0, start.current + dy)}px)`, 0);
    },
    end: (move, cancelled) => {
      if (cancelled || !isFarEnough(move) || back() !== 'closed') slide(sheet.current, '');
    },
  });
  return { sheet, pull };
}

export interface SheetFrameProps {
  title: string;
  subtitle?: string;
  /** Shown before the title, such as an avatar. */
  leading?: ReactNode;
  /** If false, the sheet can only be closed with Back, a tap outside or a drag. */
  showClose?: boolean;
  /** Buttons next to the close button. */
  actions?: ReactNode;
  /** The maximum share of the screen's height. */
  heightFactor?: number;
  /** False for a body that handles scrolling or dragging itself. Then only the header can be dragged. */
  scrollable?: boolean;
  /** Like `scrollable={false}`, and the body has no padding. */
  flush?: boolean;
  /** For sheets that lose nothing when they close. Others are closed by a pull over half their height. */
  closesOnShortPull?: boolean;
  children: ReactNode;
}

/**
 * Applied inside the scroller, so that rows continue to the edge of the screen. Otherwise the last visible
 * row would look like the end.
 */
const FOOT = 'pb-[calc(16px+env(safe-area-inset-bottom,0px))]';

/** The frame of every sheet: handle, title, close button and body. */
export function SheetFrame({
  title,
  subtitle = '',
  leading,
  showClose = true,
  actions,
  heightFactor = 0.86,
  flush = false,
  scrollable = !flush,
  closesOnShortPull = false,
  children,
}: SheetFrameProps) {
  const { sheet, pull } = useSheetPull(closesOnShortPull);
  const secondLine = subtitle.trim();
  return (
    <div
      ref={sheet}
      className="mx-auto flex min-h-0 w-full max-w-620 flex-col rounded-t-28 border-t bg-surface"
      style={{ maxHeight: `${heightFactor * 100}dvh` }}
    >
      <div ref={pull} className="shrink-0 touch-none px-18 pt-10 pb-16">
        <div className="mx-auto mb-14 h-4 w-38 rounded-full bg-(--text-color-tertiary)/28" />
        <div className="flex items-center gap-8">
          {leading}
          <div className="min-w-0 flex-1">
            <h2 className="text-19 font-black wrap-anywhere">{title}</h2>
            {secondLine && <p className="mt-3 text-12 text-tertiary">{secondLine}</p>}
          </div>
          {actions}
          {showClose && <SheetIconButton icon={CloseIcon} label="关闭" onTap={back} />}
        </div>
      </div>
      {scrollable ? (
        <div ref={pull} className={`scroll-y min-h-0 px-18 ${FOOT}`}>
          {children}
        </div>
      ) : (
        <div className={`flex min-h-0 flex-col ${flush ? '' : `px-18 ${FOOT}`}`}>{children}</div>
      )}
    </div>
  );
}
