/** Emoji may contain invisible joiners. Everywhere else these are forbidden. */
const emoji = /\p{Extended_Pictographic}(\p{Emoji_Modifier}|\u200d|[\u{e0020}-\u{e007f}])*/gu;
/** Invisible and direction-changing characters, which would allow names that look alike. */
const invisibleCharacters = /[\p{Default_Ignorable_Code_Point}\p{Cc}\u2028\u2029\u2800]/u;
const platformNames = /tavrel|官方|平台通知|客服/;

/** Returns why a user or group name is not allowed. */
export function faultOfName(name: string, what = '昵称'): string | undefined {
  if (invisibleCharacters.test(name.replace(/[\ufe0e\ufe0f]/g, '').replace(emoji, '')))
    return `${what}含不可见字符，请重新输入`;
  const letters = name
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, '');
  return platformNames.test(letters) ? `${what}不能含“官方”“客服”等平台字样` : undefined;
}
