const reduced = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');

/** Whether the phone asks apps to jump to the end of their animations. */
export const prefersReducedMotion = () => reduced?.matches ?? false;
