/*
 * Draws a fraction as an arc over a faint full circle, with the children centred on top. The value
 * is clamped first, and both the arc and the percentage for screen readers use the clamped result.
 * The two circles share one set of attributes, so the arc lies exactly on its track.
 */
import type { ReactNode } from 'react';

interface ProgressRingProps {
  progress: number;
  size: number;
  strokeWidth: number;
  /** Animates the ring to its value. */
  sweeps?: boolean;
  /** The text colour is used for the ring. */
  className?: string;
  children?: ReactNode;
}

const clamp = (fraction: number) => Math.min(1, Math.max(0, fraction));

/** Rounding must survive floating-point errors: 0.285 is 29 percent. */
const percentOf = (fraction: number) => Math.round(Number((fraction * 100).toFixed(6)));

/** Shows a fraction from 0 to 1. */
export function ProgressRing({
  progress,
  size,
  strokeWidth,
  sweeps = false,
  className = '',
  children,
}: ProgressRingProps) {
  const fraction = clamp(progress);
  // Half of a stroke lies outside its radius, so the width is taken off the size before halving. A
  // size of 48 with a stroke of 4 gives a radius of 22, and the outer edge at 22 + 2 just touches
  // the box instead of being cut off.
  const circle = {
    cx: size / 2,
    cy: size / 2,
    r: (size - strokeWidth) / 2,
    fill: 'none',
    stroke: 'currentColor',
    strokeWidth,
  };
  // With a path length of 1, the dash is the fraction itself: 0.25 paints a quarter, and the gap
  // of 1 covers the rest. At 0 the arc is left out, since its round caps would still paint a dot.
  return (
    <span
      role="img"
      aria-label={`${percentOf(fraction)}%`}
      className={`relative inline-flex shrink-0 items-center justify-center ${className}`}
      style={{ width: size, height: size }}
    >
      <svg width={size} height={size} className="absolute inset-0 -rotate-90" aria-hidden="true">
        <circle {...circle} opacity={0.2} />
        {fraction > 0 && (
          <circle
            {...circle}
            pathLength={1}
            strokeDasharray={`${fraction} 1`}
            strokeLinecap="round"
            className={
              sweeps
                ? 'motion-safe:transition-[stroke-dasharray] motion-safe:duration-950 motion-safe:starting:[stroke-dasharray:0_1]'
                : ''
            }
          />
        )}
      </svg>
      {children}
    </span>
  );
}
