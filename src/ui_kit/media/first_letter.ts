import { visibleCharacters } from '../inputs/text_entry';

/** Matches the start of nearly all names. The others need a segmenter, which is slow to create on old phones. */
const PLAIN = /^[\w\s一-鿿]*$/;

/** The first character, or more, as a reader sees them, so that an emoji stays whole. */
export function firstLetter(name: string, fallback: string, count = 1): string {
  const text = name.trim();
  if (PLAIN.test(text.slice(0, count + 1))) return text.slice(0, count) || fallback;
  return visibleCharacters(text).slice(0, count).join('');
}
