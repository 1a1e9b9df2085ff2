import { visibleCharacters } from '../inputs/text_entry';

/** Single letters, with which nearly all names begin. Creating a segmenter is slow on old phones. */
const startsPlainly = /^[\w一-鿿](?=[\w\s一-鿿]|$)/;

/** The first character as a reader sees it, so that an emoji stays whole. */
export function firstLetter(name: string, fallback: string): string {
  const text = name.trim();
  if (startsPlainly.test(text)) return text.charAt(0);
  return visibleCharacters(text)[0] ?? fallback;
}
