import { parseHexColor } from '@/ui_kit/theme/hex_color';

/** The colours of a master's tags. */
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

/** The colour that a master gave a tag, or the one of its place. */
export const tagColorAt = (colors: readonly string[], place: number): string =>
  colors[place] || tagPalette[place % tagPalette.length]!;

/** The text in its colour over a wash of it. */
export function tagStyle(color: string) {
  const shown = parseHexColor(color, tagPalette[0]);
  return { color: shown, background: `color-mix(in srgb, ${shown} 12%, transparent)` };
}
