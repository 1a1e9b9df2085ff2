import '../motion/motion.css';
import { ProgressRing } from './progress_ring';

interface LoadingIndicatorProps {
  /** Its text colour is the colour of the sign. */
  className?: string;
  dotSize?: number;
  dotGap?: number;
  /** Turns the sign into a ring that shows this fraction. */
  progress?: number;
  /** Turns the sign into a ring that spins. */
  spinning?: boolean;
  ringSize?: number;
  strokeWidth?: number;
}

/** How far the second and third dot are behind, and where in its swing the first one starts. */
const dotDelay = (index: number) => `${-225 + index * 93}ms`;

/** The small sign for whatever is on its way: in buttons, rows and in place of a part of the page. */
export function LoadingIndicator({
  className = 'text-accent',
  dotSize = 5,
  dotGap = 4,
  progress,
  spinning = false,
  ringSize = 4 * dotSize,
  strokeWidth = 2.4,
}: LoadingIndicatorProps) {
  if (progress !== undefined) {
    return (
      <ProgressRing progress={progress} size={ringSize} strokeWidth={strokeWidth} className={className} />
    );
  }
  if (spinning) {
    return (
      <span role="img" aria-label="加载中" className={`inline-flex shrink-0 ${className}`}>
        <span aria-hidden="true" className="turning inline-flex">
          <ProgressRing progress={0.28} size={ringSize} strokeWidth={strokeWidth} />
        </span>
      </span>
    );
  }
  return (
    <span
      role="img"
      aria-label="加载中"
      className={`inline-flex shrink-0 items-center ${className}`}
      style={{ gap: dotGap, height: 2 * dotSize }}
    >
      {[0, 1, 2].map((index) => (
        <span
          key={index}
          className="pulsing-dot rounded-full bg-current"
          style={{ width: dotSize, height: dotSize, animationDelay: dotDelay(index) }}
        />
      ))}
    </span>
  );
}
