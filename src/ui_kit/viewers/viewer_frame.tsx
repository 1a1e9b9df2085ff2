import { type ReactNode, useRef } from 'react';
import CloseIcon from '~icons/ic/round-close';
import SaveIcon from '~icons/ic/round-file-download';
import { OverlayIconButton } from '../basics/icon_buttons';
import { slide, useGesture } from '../gestures';
import { useBlackBars } from '../theme/system_bars';

interface ViewerFrameProps {
  onClose: () => void;
  /** The drag distance that closes the viewer. */
  closeAt: number;
  /** A quick flick closes the viewer too, and after a short drag the content slides back. */
  isLight?: boolean;
  onTap?: () => void;
  /** Drawn over the content and moves with it. */
  bar: ReactNode;
  children: ReactNode;
}

const FADE_MS = 180;
const FLICK_SPEED = 0.9;

/** The black screen behind pictures and videos. Dragging up or down closes it. */
export function ViewerFrame({ onClose, closeAt, isLight = false, onTap, bar, children }: ViewerFrameProps) {
  const backdrop = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement | null>(null);
  useBlackBars();

  const moveTo = (offset: number, ms = 0) => {
    slide(content.current, offset ? `translateY(${offset}px)` : '', ms);
    const opacity = Math.min(1, Math.max(0.35, 1 - Math.abs(offset) / 260));
    backdrop.current!.style.transition = ms ? `opacity ${ms}ms var(--ease-out)` : 'none';
    backdrop.current!.style.opacity = String(opacity);
  };

  const grab = useGesture(
    {
      take: ({ dx, dy, fingers }) => fingers === 1 && Math.abs(dy) > Math.abs(dx),
      move: ({ dy }) => moveTo(dy),
      end: ({ dy, vy }, cancelled) => {
        const isFar = Math.abs(dy) > closeAt || (isLight && Math.abs(vy) > FLICK_SPEED);
        if (isFar && !cancelled) onClose();
        else moveTo(0, isLight ? FADE_MS : 0);
      },
    },
    content,
  );

  return (
    <div className="absolute inset-0 transition-opacity starting:opacity-0 motion-reduce:transition-none touch-pan-x overflow-hidden text-white select-none">
      <div ref={backdrop} className="absolute inset-0 bg-black" />
      <div ref={grab} className="absolute inset-0">
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: keyboard users have the close button */}
        {/* biome-ignore lint/a11y/noStaticElementInteractions: see above */}
        <div className="absolute inset-0" onClick={() => onTap?.()}>
          {children}
        </div>
        {bar}
      </div>
    </div>
  );
}

interface ViewerBarProps {
  title: string;
  onClose: () => void;
  /** The save button is left out if this is missing. */
  onSave?: () => void;
  isSaving: boolean;
  /** The distance of the buttons from the edges. */
  className: string;
  titleClassName: string;
}

export const ViewerBar = ({
  title,
  onClose,
  onSave,
  isSaving,
  className,
  titleClassName,
}: ViewerBarProps) => (
  <div className="pointer-events-none absolute inset-x-0 top-0 pt-safe [&_button]:pointer-events-auto">
    <div className={`relative flex justify-between ${className}`}>
      <OverlayIconButton icon={CloseIcon} label="关闭" onTap={onClose} />
      {onSave && <OverlayIconButton icon={SaveIcon} label="保存到相册" onTap={onSave} busy={isSaving} />}
      {title && (
        <p className={`absolute flex justify-center text-13 font-bold whitespace-pre-wrap ${titleClassName}`}>
          <span className="line-clamp-2 rounded-14 bg-black/54 px-12 py-2 text-center">{title}</span>
        </p>
      )}
    </div>
  </div>
);
