import { visibleCharacters } from '../inputs/text_entry';

/** Matches nearly all names. The others need a segmenter, which is slow to create on old phones. */
const plainStart = /^[\w一-鿿](?=[\w\s一-鿿]|$)/;

/** The first character as a reader sees it, so that an emoji stays whole. */
export function firstLetter(name: string, fallback: string): string {
  const text = name.trim();
  if (plainStart.test(text)) return text.charAt(0);
  return visibleCharacters(text)[0] ?? fallback;
}
