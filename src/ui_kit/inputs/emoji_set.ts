import pictures from '../../../public/assets/emoji_default/72-72/index.json';
import labels from '../../../public/assets/emoji_default/72-72/labels.json';

const nameIn = (path: string) => path.replace(/^.*\/|\..*$/g, '');

/** The codes of the app's own emoji, in the order in which people choose among them. */
export const emojiCodes = pictures.map(nameIn);

const known = new Set(emojiCodes);

/** The emoji whose picture file has this name, with or without its folder. */
export function emojiOfFile(path: string): string | undefined {
  const code = nameIn(path);
  return known.has(code) ? code : undefined;
}

/** How an emoji is written in a message. Codes are letters and digits only, so none can shape a file path. */
const TOKEN = /\[e:([0-9A-Za-z]+)\]/g;

export const emojiToken = (code: string) => `[e:${code}]`;
export const emojiPicture = (code: string) => `/assets/emoji_default/72-72/${code}.png`;
export const emojiLabel = (code: string) => (labels as Record<string, string>)[code] ?? code;

/** Puts something else in place of each token of the set; others stay text. */
export const replaceEmojiTokens = (text: string, replace: (code: string) => string) =>
  text.replace(TOKEN, (token, code) => (known.has(code) ? replace(code) : token));
