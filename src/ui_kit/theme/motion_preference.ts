const reduced = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');

/** Whether the user prefers reduced motion. */
export const prefersReducedMotion = () => reduced?.matches ?? false;

/**
 * Calls back at once and after each change of the preference, for looping animations. Returns an unsubscribe
 * function.
 */
export function followReducedMotion(follow: (isReduced: boolean) => void): () => void {
  const tell = () => follow(prefersReducedMotion());
  tell();
  reduced?.addEventListener('change', tell);
  return () => reduced?.removeEventListener('change', tell);
}
