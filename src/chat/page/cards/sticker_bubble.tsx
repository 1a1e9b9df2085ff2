import { SentSticker } from '@/chat/tools/stickers/sticker_images';
import type { Sticker } from '@/chat_service/messages/payloads/gifts_and_stickers';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';

const centred = 'flex size-full items-center justify-center text-secondary';

export const StickerBubble = ({ card }: { card: Sticker }) => (
  <SentSticker
    sticker={card}
    className="size-[clamp(128px,0.52*var(--card-width),160px)]"
    placeholder={
      <span className={centred}>
        <LoadingIndicator className="text-tertiary" />
      </span>
    }
    fallback={<span className={centred}>[表情]</span>}
  />
);
