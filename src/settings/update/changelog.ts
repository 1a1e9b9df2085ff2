const NAMED = { nbsp: ' ', amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'" };

function characterOf(reference: string, number: string): string {
  const isHex = number.startsWith('x');
  const code = Number.parseInt(isHex ? number.slice(1) : number, isHex ? 16 : 10);
  const isCharacter = (isHex || /^\d+$/.test(number)) && code <= 0x10ffff;
  return isCharacter ? String.fromCodePoint(code) : reference;
}

/** Converts the HTML notes to plain text, with one line per paragraph and a bullet before list items. */
export function changelogToText(html: string): string {
  let text = html
    .replace(/<\s*li\b[^>]*>/gi, '• ')
    .replace(/<\s*br\s*\/?\s*>/gi, '\n')
    .replace(/<\/\s*(p|div|li|h[1-6]|blockquote)\s*>/gi, '\n')
    .replace(/<[^>]+>/g, '');
  for (const [name, character] of Object.entries(NAMED)) text = text.replaceAll(`&${name};`, character);
  return text
    .replace(/&#(x?[0-9a-fA-F]+);/g, characterOf)
    .replace(/[ \t]+\n/g, '\n')
    .replace(/\n[ \t]+/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}
