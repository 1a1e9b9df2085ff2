import type { CSSProperties } from 'react';

/** The style for a mask. Android's web views before 120 need the prefix. */
export const maskedBy = (mask: string): CSSProperties => ({ WebkitMask: mask });
