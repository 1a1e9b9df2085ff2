import { memo } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { emojiCodes, emojiLabel, emojiPicture } from '@/ui_kit/inputs/emoji_set';

interface EmojiGridProps {
  recent: readonly string[];
  onPick: (code: string) => void;
}

/** The app's own emoji, with the recently used ones above them. */
export const EmojiGrid = memo(({ recent, onPick }: EmojiGridProps) => (
  <>
    {recent.length > 0 && (
      <div className="no-scrollbar mx-4 grid auto-cols-[12.5%] grid-flow-col overflow-x-auto border-b">
        {recent.map((code) => (
          <EmojiCell key={code} code={code} onPick={onPick} />
        ))}
      </div>
    )}
    <div className="grid grid-cols-8 px-4 py-2">
      {emojiCodes.map((code) => (
        <EmojiCell key={code} code={code} onPick={onPick} />
      ))}
    </div>
  </>
));

const EmojiCell = ({ code, onPick }: { code: string; onPick: (code: string) => void }) => (
  <Tappable
    label={emojiLabel(code)}
    onTap={() => onPick(code)}
    className="flex h-44 items-center justify-center"
  >
    <img src={emojiPicture(code)} alt="" loading="lazy" className="size-26" />
  </Tappable>
);
