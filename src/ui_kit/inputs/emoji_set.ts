import pictures from '../../../public/assets/emoji_default/72-72/index.json';
import labels from '../../../public/assets/emoji_default/72-72/labels.json';

const nameIn = (path: string) => path.replace(/^.*\/|\..*$/g, '');

/** The codes of the app's own emoji, in the order of the picker. */
export const emojiCodes = pictures.map(nameIn);

const known = new Set(emojiCodes);

/** The emoji with this picture file, given with or without its folder. */
export function emojiOfFile(path: string): string | undefined {
  const code = nameIn(path);
  return known.has(code) ? code : undefined;
}

/** An emoji in a message. Codes have only letters and digits, so that they are safe in file paths. */
const TOKEN = /\[e:([0-9A-Za-z]+)\]/g;

export const emojiToken = (code: string) => `[e:${code}]`;
export const emojiPicture = (code: string) => `/assets/emoji_default/72-72/${code}.png`;
export const emojiLabel = (code: string) => (labels as Record<string, string>)[code] ?? code;

/** Replaces the tokens of known emoji. Others stay text. */
export const replaceEmojiTokens = (text: string, replace: (code: string) => string) =>
  text.replace(TOKEN, (token, code) => (known.has(code) ? replace(code) : token));
