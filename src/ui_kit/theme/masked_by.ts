import type { CSSProperties } from 'react';

/** The style that cuts an element out. Android's web views before 120 know only the prefixed name. */
export const maskedBy = (mask: string): CSSProperties => ({ WebkitMask: mask });
