import type { ChatMessage } from '@/chat_service/messages/chat_message';
import RecordIcon from '~icons/ic/round-forum';

/** A merged record of another chat, with its first lines. */
export const MergedContent = ({ message: { text, mergedAbstracts } }: { message: ChatMessage }) => (
  <span className="flex min-w-190 flex-col gap-5 rounded-14 bg-accent-tint p-12 text-11 text-secondary">
    <span className="flex gap-7 text-14 font-bold text-primary">
      <RecordIcon className="mt-2 size-17 shrink-0 text-accent" />
      <span className="line-clamp-2 wrap-anywhere">{text || '聊天记录'}</span>
    </span>
    {mergedAbstracts.slice(0, 3).map((line, index) => (
      <span key={index} className="line-clamp-2 wrap-anywhere">
        {line}
      </span>
    ))}
  </span>
);
