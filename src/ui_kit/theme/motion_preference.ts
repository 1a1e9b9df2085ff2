const reduced = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');

/** Whether the phone asks apps to jump to the end of their animations. */
export const prefersReducedMotion = () => reduced?.matches ?? false;

/** Tells at once, and then after each change, whether motion is unwanted. For what moves without end. */
export function followReducedMotion(follow: (isReduced: boolean) => void): () => void {
  const tell = () => follow(prefersReducedMotion());
  tell();
  reduced?.addEventListener('change', tell);
  return () => reduced?.removeEventListener('change', tell);
}
