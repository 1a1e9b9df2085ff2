import { emojiCodes, emojiToken, replaceEmojiTokens } from './emoji_set';

/**
 * Packed text has one character in place of each emoji token, so that nothing can enter or halve one. They are
 * ideographs that no script uses: unlike private characters they let a line break before and after them.
 */
const FIRST = 0x3fc00;
const PICTURE = /([\u{3fc00}-\u{3fffd}])/u;
const PICTURES = new RegExp(PICTURE, 'gu');

const places = new Map(emojiCodes.map((code, place) => [code, place]));
const codeOf = (character: string) => emojiCodes[character.codePointAt(0)! - FIRST];

export const pack = (text: string) =>
  replaceEmojiTokens(text, (code) => String.fromCodePoint(FIRST + places.get(code)!));

export const unpack = (packed: string) =>
  packed.replace(PICTURES, (character) => {
    const code = codeOf(character);
    return code ? emojiToken(code) : character;
  });

interface TextPiece {
  text: string;
  /** Set for the character of an emoji. */
  code?: string;
}

export const splitPacked = (packed: string): TextPiece[] =>
  packed
    .split(PICTURE)
    .map((text, index) => ({ text, code: index % 2 ? codeOf(text) : undefined }))
    .filter(({ text }) => text);
