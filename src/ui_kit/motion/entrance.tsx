import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useFirstAppearance } from './first_appearance';
import { rise } from './rise';

interface StaggeredEntranceProps {
  children: ReactNode;
  /** In milliseconds; give neighbours growing ones. */
  delay?: number;
  className?: string;
}

/** Lets its content fade in and rise into place, once. */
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
 * The same for the lower parts of a long page: each is built only when its turn has come, so that the first frames
 * of the page need not wait for them. Nothing but parts of the same kind may follow below.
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
  /** Every change of it plays the motion; the first appearance does not. */
  trigger: unknown;
  className?: string;
}

/** For content that changes in place, such as the page of the chosen tab. */
export function FadeRiseIn({ children, trigger, className }: FadeRiseInProps) {
  const element = useRef<HTMLDivElement>(null);
  const shown = useRef(trigger);

  useLayoutEffect(() => {
    if (shown.current === trigger) return;
    shown.current = trigger;
    // From nothing, a change of tab would blink.
    rise(element.current, { from: 10, opacity: 0.6, duration: 280, easing: 'cubic-bezier(0, 0, 0.58, 1)' });
  }, [trigger]);

  return (
    <div ref={element} className={className}>
      {children}
    </div>
  );
}
