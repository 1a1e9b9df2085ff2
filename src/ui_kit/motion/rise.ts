import { prefersReducedMotion } from '../theme/motion_preference';

interface Rise {
  /** How far below its place it starts. */
  from: number;
  duration: number;
  delay?: number;
  easing: string;
}

/** Fades an element in while it rises to its place. */
export function rise(element: HTMLElement | null, { from, ...timing }: Rise) {
  if (!element?.animate || prefersReducedMotion()) return;
  element.animate([{ opacity: 0, transform: `translateY(${from}px)` }, {}], { ...timing, fill: 'backwards' });
}
