import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../theme/motion_preference';

const ENTRANCE_MS = 420;

interface PopInProps {
  index: number;
  /** The number of items. Each change plays the animation again. */
  count: number;
  /** The side that the items come from. */
  from?: 'left' | 'top';
  className?: string;
  children: ReactNode;
}

const starts = { left: 'translateX(-12px) scale(0.72)', top: 'translateY(-12px) scale(0.72)' };

/** Animates the items of a menu one after another, each with a slight overshoot. */
export function PopIn({ index, count, from = 'left', className, children }: PopInProps) {
  const item = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (prefersReducedMotion()) return;
    const start = count > 1 ? Math.min((index * 0.65) / count, 0.95) : 0;
    const end = count > 1 ? Math.min(start + 0.35, 1) : 1;
    item.current?.animate?.(
      [
        { opacity: 0, transform: starts[from] },
        { opacity: 1, transform: 'none' },
      ],
      {
        delay: start * ENTRANCE_MS,
        duration: (end - start) * ENTRANCE_MS,
        easing: 'cubic-bezier(0.175, 0.885, 0.32, 1.275)',
        fill: 'backwards',
      },
    );
  }, [index, count, from]);
  return (
    <div ref={item} className={className}>
      {children}
    </div>
  );
}
