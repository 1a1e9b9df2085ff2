import { prefersReducedMotion } from '../theme/motion_preference';

interface Rise {
  /** The distance in pixels. */
  from: number;
  /** The opacity at the start. */
  opacity?: number;
  duration: number;
  delay?: number;
  easing: string;
}

/** Fades an element in while it moves up to its place. */
export function rise(element: HTMLElement | null, { from, opacity = 0, ...timing }: Rise) {
  if (!element?.animate || prefersReducedMotion()) return;
  element.animate([{ opacity, transform: `translateY(${from}px)` }, {}], { ...timing, fill: 'backwards' });
}
