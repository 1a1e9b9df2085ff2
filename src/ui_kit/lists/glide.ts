import { easeOut } from '../theme/easing';
import { prefersReducedMotion } from '../theme/motion_preference';

/** Scrolls to a height in a set time. A finger on the list stops it. */
export function glideTo(scroller: HTMLElement, top: number, duration = 260) {
  if (prefersReducedMotion()) {
    scroller.scrollTop = top;
    return;
  }
  const from = scroller.scrollTop;
  const way = Math.min(top, scroller.scrollHeight - scroller.clientHeight) - from;
  const start = performance.now();
  let frame = 0;
  const stop = () => cancelAnimationFrame(frame);
  const step = (now: number) => {
    const share = Math.min(1, Math.max(0, (now - start) / duration));
    scroller.scrollTop = from + way * easeOut(share);
    if (share < 1) frame = requestAnimationFrame(step);
    else scroller.removeEventListener('pointerdown', stop);
  };
  scroller.addEventListener('pointerdown', stop, { once: true });
  frame = requestAnimationFrame(step);
}
