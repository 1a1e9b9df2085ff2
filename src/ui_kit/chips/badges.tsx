/*
 * Draws the marks that sit on avatars and similar items: a count of unread items and an online
 * dot. The count badge remembers the last count its effect has handled, which lets it tell a real
 * change from the first appearance. The pop runs directly on the element, so it causes no further
 * render.
 */
import { useEffect, useRef } from 'react';
import { prefersReducedMotion } from '../theme/motion_preference';
import './chips.css';

/** The border of a badge on an avatar matches the background: `[--behind:var(--color-surface)]`. */
const edge = 'border-2 border-[color:var(--behind,var(--color-page-background))]';

/**
 * 99 stays "99", while 100 becomes "99+". The badge uses it for both its text and its label, so
 * the two agree.
 */
export const countText = (count: number): string => (count < 100 ? String(count) : '99+');

/** The number of unread items. It pops when the number changes. */
export function CountBadge({ count, muted = false }: { count: number; muted?: boolean }) {
  const badge = useRef<HTMLSpanElement>(null);
  // Starts with the first count, so a badge does not pop when it appears.
  const shownCount = useRef(count);
  useEffect(() => {
    if (shownCount.current === count) return;
    // Stored before the motion check, so a change also counts as handled when no animation runs.
    // The optional call to `animate` covers environments without it, such as a simulated DOM.
    shownCount.current = count;
    if (!prefersReducedMotion())
      badge.current?.animate?.({ scale: [1, 1.25, 1] }, { duration: 260, easing: 'ease-out' });
  }, [count]);
  return (
    <span
      ref={badge}
      role="img"
      aria-label={`${countText(count)} 条未读`}
      className={`flex min-h-16 min-w-16 items-center justify-center rounded-full px-4 text-[0.5625rem] leading-none font-extrabold text-white tabular-nums ${edge} ${
        muted ? 'bg-[color-mix(in_srgb,var(--text-color-tertiary)_72%,transparent)]' : 'bg-danger'
      }`}
    >
      {countText(count)}
    </span>
  );
}

/** Marks an avatar as online. */
export const OnlineDot = () => (
  <span className="relative isolate block size-14">
    <span className="online-halo absolute inset-1 -z-1 rounded-full bg-[#34d399]" />
    <span className={`block size-14 rounded-full bg-[#34d399] ${edge}`} />
  </span>
);
