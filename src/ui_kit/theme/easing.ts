/* The curves of `--ease-out` and `--ease-in`, for animations that are started by a script. */

export const EASE_OUT = 'cubic-bezier(0.215, 0.61, 0.355, 1)';
export const EASE_IN = 'cubic-bezier(0.55, 0.055, 0.675, 0.19)';

/** How far a motion is that a script draws itself, after this share of its time. */
export const easeOut = (share: number) => 1 - (1 - share) ** 3;
