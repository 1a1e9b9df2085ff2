/**
 * Lies over what has just changed its place or its meaning, and takes the second tap of a double tap, which was meant
 * for what stood there before. Another key puts it there again; what it covers is `relative`.
 */
export const DoubleTapShield = () => (
  <span className="pointer-events-none absolute inset-0 z-1 animate-shield" />
);
