import '../motion/motion.css';
import { ProgressRing } from './progress_ring';

interface LoadingIndicatorProps {
  /** The text colour is used for the indicator. */
  className?: string;
  dotSize?: number;
  dotGap?: number;
  /** Shows a ring filled to this fraction. */
  progress?: number;
  /** Shows a spinning ring. */
  spinning?: boolean;
  ringSize?: number;
  strokeWidth?: number;
}

/** The animation delays that set the dots apart. */
const dotDelay = (index: number) => `${-225 + index * 93}ms`;

/** The small loading indicator for buttons, rows and parts of a page. */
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
