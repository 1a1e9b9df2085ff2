import { memo } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { emojiCodes, emojiLabel, emojiPicture } from '@/ui_kit/inputs/emoji_set';

/** The app's own emoji. */
export const EmojiPanel = memo(({ onPick }: { onPick: (code: string) => void }) => (
  <div className="grid grid-cols-[repeat(auto-fill,minmax(44px,1fr))]">
    {emojiCodes.map((code) => (
      <Tappable
        key={code}
        label={emojiLabel(code)}
        onTap={() => onPick(code)}
        className="flex h-44 items-center justify-center"
      >
        <img src={emojiPicture(code)} alt="" loading="lazy" className="size-28" />
      </Tappable>
    ))}
  </div>
));
