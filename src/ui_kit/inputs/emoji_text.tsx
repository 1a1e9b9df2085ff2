import type { ReactNode } from 'react';
import { emojiLabel, emojiPicture } from './emoji_set';
import { pack, splitPacked } from './packed_text';

/** Renders a text with its emoji as pictures. */
export const buildEmojiSpans = (text: string, size = 18): ReactNode[] =>
  splitPacked(pack(text)).map(({ text: words, code }, index) =>
    code ? (
      <img
        key={index}
        src={emojiPicture(code)}
        alt={`[${emojiLabel(code)}]`}
        className="mx-1 inline-block object-contain align-middle"
        style={{ width: `${size / 16}rem`, height: `${size / 16}rem` }}
      />
    ) : (
      words
    ),
  );
