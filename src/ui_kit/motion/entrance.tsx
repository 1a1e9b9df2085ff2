import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useFirstAppearance } from './first_appearance';
import { rise } from './rise';

interface StaggeredEntranceProps {
  children: ReactNode;
  /** In milliseconds. Increase it from one element to the next. */
  delay?: number;
  className?: string;
}

/** Fades its content in from below when it first appears. */
export function StaggeredEntrance({ children, delay = 0, className }: StaggeredEntranceProps) {
  const element = useRef<HTMLDivElement>(null);
  useFirstAppearance(() => {
    rise(element.current, { from: 14, duration: 450, delay, easing: 'cubic-bezier(0.23, 1, 0.32, 1)' });
  });

  return (
    <div ref={element} className={className}>
      {children}
    </div>
  );
}

/**
 * Like `StaggeredEntrance`, for the lower parts of a long page. Each part is rendered only after its delay,
 * so that the first frames of the page are fast. Content below it would jump, unless it is late too.
 */
export function LateEntrance({ delay, ...entrance }: StaggeredEntranceProps & { delay: number }) {
  const [isDue, setIsDue] = useState(false);
  useEffect(() => {
    if (isDue) return;
    const timer = setTimeout(() => setIsDue(true), delay);
    return () => clearTimeout(timer);
  }, [isDue, delay]);
  return isDue && <StaggeredEntrance {...entrance} />;
}

interface FadeRiseInProps {
  children: ReactNode;
  /** Each change plays the animation. The first appearance does not. */
  trigger: unknown;
  className?: string;
}

/** For content that changes in place, such as the selected tab. */
export function FadeRiseIn({ children, trigger, className }: FadeRiseInProps) {
  const element = useRef<HTMLDivElement>(null);
  const shown = useRef(trigger);

  useLayoutEffect(() => {
    if (shown.current === trigger) return;
    shown.current = trigger;
    // Starts partly visible, since a change of tab would otherwise flicker.
    rise(element.current, { from: 10, opacity: 0.6, duration: 280, easing: 'cubic-bezier(0, 0, 0.58, 1)' });
  }, [trigger]);

  return (
    <div ref={element} className={className}>
      {children}
    </div>
  );
}
