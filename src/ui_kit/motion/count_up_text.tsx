import { useEffect, useState } from 'react';
import { prefersReducedMotion } from '../theme/motion_preference';

interface CountUpTextProps {
  /** Without a value it shows "--". */
  value: number | undefined;
  format: (value: number) => string;
  /** Both in milliseconds. */
  delay?: number;
  duration?: number;
  className?: string;
}

const easeOut = (share: number) => 1 - (1 - share) ** 3;

/** Counts from 0 to the value when it is first shown; later values stand at once. */
export function CountUpText({ value, format, delay = 0, duration = 700, className }: CountUpTextProps) {
  const [share, setShare] = useState(() => (value === undefined || prefersReducedMotion() ? 1 : 0));

  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs once, with what it was first shown with
  useEffect(() => {
    if (share === 1) return;
    const start = performance.now() + delay;
    const step = (now: number) => {
      const elapsed = Math.min(1, Math.max(0, (now - start) / duration));
      setShare(easeOut(elapsed));
      if (elapsed < 1) frame = requestAnimationFrame(step);
    };
    let frame = requestAnimationFrame(step);
    return () => cancelAnimationFrame(frame);
  }, []);

  return <span className={className}>{value === undefined ? '--' : format(value * share)}</span>;
}
