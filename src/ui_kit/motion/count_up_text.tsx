import { useLayoutEffect, useRef } from 'react';
import { easeOut } from '../theme/easing';
import { prefersReducedMotion } from '../theme/motion_preference';

interface CountUpTextProps {
  /** Shown as "--" while undefined. */
  value: number | undefined;
  format: (value: number) => string;
  /** In milliseconds, like `duration`. */
  delay?: number;
  duration?: number;
  className?: string;
}

/** Counts up from 0 when the value is first shown. Later values appear at once. */
export function CountUpText({ value, format, delay = 0, duration = 700, className }: CountUpTextProps) {
  const element = useRef<HTMLSpanElement>(null);
  const hasCounted = useRef(value === undefined || prefersReducedMotion());
  const text = value === undefined ? '--' : format(value);

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new text stops the animation
  useLayoutEffect(() => {
    // Writes to the DOM directly, since React would render for each frame. It ends with the text that React
    // has rendered.
    const digits = element.current!.firstChild as Text;
    if (hasCounted.current || value === undefined) {
      digits.data = text;
      return;
    }
    hasCounted.current = true;
    const start = performance.now() + delay;
    const step = (now: number) => {
      const elapsed = Math.min(1, Math.max(0, (now - start) / duration));
      digits.data = elapsed < 1 ? format(value * easeOut(elapsed)) : text;
      if (elapsed < 1) frame = requestAnimationFrame(step);
    };
    let frame = 0;
    step(start);
    return () => cancelAnimationFrame(frame);
  }, [text]);

  return (
    <span ref={element} className={className}>
      {text}
    </span>
  );
}
