/* The curves of `--ease-out` and `--ease-in`, for animations in scripts. */

export const EASE_OUT = 'cubic-bezier(0.215, 0.61, 0.355, 1)';
export const EASE_IN = 'cubic-bezier(0.55, 0.055, 0.675, 0.19)';

/** The progress of a scripted animation after this share of its duration. */
export const easeOut = (share: number) => 1 - (1 - share) ** 3;
