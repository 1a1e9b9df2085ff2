import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { kindSummary } from '@/chat_service/messages/summaries';
import { Tappable } from '@/ui_kit/basics/tappable';
import { buildEmojiSpans } from '@/ui_kit/inputs/emoji_text';
import CloseIcon from '~icons/ic/round-close';
import { quoteSummaryText } from '../message_texts';
import type { Composer } from './composer';

/** The quoted message, shown above the text field. */
export const ReplyPreview = ({ composer, message }: { composer: Composer; message: ChatMessage }) => (
  <div className="mb-8 flex items-start gap-8 overflow-hidden rounded-16 border-s-3 border-accent bg-accent-tint py-8 ps-11 pe-7 text-11">
    <div className="min-w-0 grow">
      <p className="truncate font-extrabold text-accent">回复 {message.senderName}</p>
      <p className="mt-2 line-clamp-2 wrap-anywhere text-secondary">
        {buildEmojiSpans(quoteSummaryText(kindSummary(message), message), 14)}
      </p>
    </div>
    <Tappable
      label="取消回复"
      className="tap shrink-0 p-5 text-secondary"
      onTap={() => {
        composer.replyTarget = undefined;
      }}
    >
      <CloseIcon className="size-17" />
    </Tappable>
  </div>
);
