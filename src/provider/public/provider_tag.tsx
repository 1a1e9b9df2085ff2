import type { CSSProperties, ReactNode } from 'react';
import { parseHexColor } from '@/ui_kit/theme/hex_color';

/** The colours that tags can have. */
export const tagPalette = [
  '#7C3AED',
  '#2563EB',
  '#DB2777',
  '#D97706',
  '#059669',
  '#0891B2',
  '#DC2626',
  '#4F46E5',
] as const;

/** Returns the chosen colour of a tag, or the default for its position. */
export const tagColorAt = (colors: readonly string[], place: number): string =>
  colors[place] || tagPalette[place % tagPalette.length]!;

interface ProviderTagProps {
  color: string;
  /** Its size. */
  className: string;
  children: ReactNode;
}

/** A tag that describes a provider. */
export const ProviderTag = ({ color, className, children }: ProviderTagProps) => (
  <li
    className={`flex max-w-full items-center rounded-full bg-(--tone)/12 text-tone dark:bg-(--tone)/20 ${className}`}
    style={{ '--tone': parseHexColor(color, tagPalette[0]) } as CSSProperties}
  >
    {children}
  </li>
);
