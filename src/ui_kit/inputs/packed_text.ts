import { emojiCodes, emojiToken, replaceEmojiTokens } from './emoji_set';

/**
 * Packed text has one character per emoji token, so that the caret cannot enter a token. These code points
 * are ideographs that no script uses. Unlike private-use characters, they allow line breaks around them.
 */
const FIRST_CODE_POINT = 0x3fc00;
const PICTURE = /([\u{3fc00}-\u{3fffd}])/u;
const PICTURES = new RegExp(PICTURE, 'gu');

const places = new Map(emojiCodes.map((code, place) => [code, place]));
const codeOf = (character: string) => emojiCodes[character.codePointAt(0)! - FIRST_CODE_POINT];

export const pack = (text: string) =>
  replaceEmojiTokens(text, (code) => String.fromCodePoint(FIRST_CODE_POINT + places.get(code)!));

export const unpack = (packed: string) =>
  packed.replace(PICTURES, (character) => {
    const code = codeOf(character);
    return code ? emojiToken(code) : character;
  });

interface TextPiece {
  text: string;
  /** The emoji's code; undefined for text. */
  code?: string;
}

export const splitPacked = (packed: string): TextPiece[] =>
  packed
    .split(PICTURE)
    .map((text, index) => ({ text, code: index % 2 ? codeOf(text) : undefined }))
    .filter(({ text }) => text);
