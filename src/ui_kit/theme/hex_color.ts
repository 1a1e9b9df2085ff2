/** Converts "#22C55E", "0x8022C55E" (alpha first) and the like to a CSS colour. */
export function parseHexColor(text: string, fallback: string): string {
  const digits = text.trim().replaceAll('#', '').replace(/^0x/i, '');
  if (/^[\da-f]{6}$/i.test(digits)) return `#${digits}`;
  if (/^[\da-f]{8}$/i.test(digits)) return `#${digits.slice(2)}${digits.slice(0, 2)}`;
  return fallback;
}
