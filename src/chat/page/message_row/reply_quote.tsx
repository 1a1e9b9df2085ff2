import { SentSticker } from '@/chat/tools/stickers/sticker_images';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { readSticker } from '@/chat_service/messages/payloads/gifts_and_stickers';
import { Tappable } from '@/ui_kit/basics/tappable';
import { buildEmojiSpans } from '@/ui_kit/inputs/emoji_text';
import { quoteSummaryText, stripSummaryPrefix } from '../message_texts';
import { MessagePicture } from './message_picture';

interface ReplyQuoteBlockProps {
  senderName: string | undefined;
  /** The preview sent with the reply. Shown until the quoted message is found. */
  summary: string;
  quoted: ChatMessage | undefined;
  /** Jumps to the quoted message. */
  onTap?: () => void;
}

/** The quoted message, shown below a reply. */
export const ReplyQuoteBlock = ({ senderName, summary, quoted, onTap }: ReplyQuoteBlockProps) => {
  const thumb = quoteThumb(summary, quoted);
  const isLong = !quoted || quoted.kind === 'text' || quoted.kind === 'face';
  return (
    <Tappable
      data-testid="reply-quote"
      onTap={onTap}
      className="relative mt-6 max-w-(--narrow-width) overflow-hidden rounded-[8px] bg-accent-tint px-10 py-5 text-start before:absolute before:inset-y-0 before:start-0 before:w-2 before:bg-accent"
    >
      <span
        className={`text-12 leading-[1.3] font-semibold wrap-anywhere text-secondary ${isLong ? 'line-clamp-4' : 'line-clamp-2'}`}
      >
        {quoted?.senderName || senderName || '原消息'}：{thumb && <QuoteThumb>{thumb.picture}</QuoteThumb>}
        {!thumb?.picture && (
          <span className="font-medium text-primary">
            {buildEmojiSpans(quoteSummaryText(summary, quoted))}
          </span>
        )}
      </span>
    </Tappable>
  );
};

const QuoteThumb = ({ children }: { children: React.ReactNode }) => (
  <span
    data-testid="reply-quote-thumb"
    className="mx-2 inline-block size-18 overflow-hidden rounded-4 bg-accent-tint align-middle"
  >
    {children}
  </span>
);

/** Quotes of pictures, videos and stickers have a thumbnail or a placeholder. */
function quoteThumb(summary: string, quoted: ChatMessage | undefined) {
  if (!quoted) {
    const isPictured = summary.trim() === '[表情]' || ['图片', '视频'].includes(stripSummaryPrefix(summary));
    return isPictured ? { picture: undefined } : undefined;
  }
  if (quoted.status === 'revoked') return undefined;
  if (quoted.kind === 'image' || quoted.kind === 'video') {
    const hasPicture = quoted.thumbnailPath || quoted.url || quoted.previewUrl || quoted.localPath;
    return {
      picture: hasPicture && <MessagePicture message={quoted} placeholder={null} className="size-full" />,
    };
  }
  const sticker = readSticker(quoted.payload);
  return sticker && { picture: <SentSticker sticker={sticker} className="size-full" /> };
}
