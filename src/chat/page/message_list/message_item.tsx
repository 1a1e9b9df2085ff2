import { observer } from 'mobx-react-lite';
import { useEffect, useEffectEvent, useRef } from 'react';
import { isOfficialAccount } from '@/chat_service/login/im_runtime_config';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { formatDate } from '@/core/values/times';
import { ChatSafetyHint } from '../chat_safety_hint';
import { containsForbiddenWord, forbiddenWords } from '../forbidden_words';
import { ChatMessageRow } from '../message_row/chat_message_row';
import { formatDayLabel } from '../message_texts';
import type { MessageListModel } from './message_list_model';
import type { MessageRows } from './message_rows';

interface MessageItemProps {
  message: ChatMessage;
  /** The message above. */
  previous: ChatMessage | undefined;
  list: MessageListModel;
  rows: MessageRows;
}

/** A message with the day label and dividers above it. */
export const MessageItem = observer(({ message, previous, list, rows }: MessageItemProps) => {
  useEffect(() => rows.complete(message), [rows, message]);
  const beginsDay = !previous || formatDate(previous.time) !== formatDate(message.time);
  const { kind, status, text, isSelf } = message;
  const misleads =
    kind === 'text' &&
    status !== 'revoked' &&
    !isOfficialAccount(list.chat.target.targetId) &&
    containsForbiddenWord(forbiddenWords, text);
  return (
    <div data-row={message.id}>
      {beginsDay && <MessageDaySeparator time={message.time} />}
      {list.unread.firstId === message.id && <UnreadDivider />}
      {list.unread.isJumpTarget(message) && <SeenMark onSeen={() => list.unread.markSeen(message)} />}
      <ChatMessageRow
        message={message}
        isHighlighted={list.jumps.highlightedId === message.id}
        {...rows.stateOf(message)}
      />
      {misleads && <ChatSafetyHint isOwn={isSelf} onReport={() => rows.report(message)} />}
    </div>
  );
});

const MessageDaySeparator = ({ time }: { time: Date }) => (
  <p className="mx-auto my-10 w-fit rounded-12 border bg-surface/82 px-12 py-4 text-10 font-semibold text-secondary">
    {formatDayLabel(time)}
  </p>
);

const UnreadDivider = () => (
  <div className="my-7 flex items-center gap-10 text-10 font-bold text-accent">
    <span className="grow border-t" />
    <span className="grounded">以下为未读消息</span>
    <span className="grow border-t" />
  </div>
);

/** A jump takes less time to pass a message. */
const SEEN_AFTER_MS = 500;

/** Calls back if the element is visible from the start, or once it has stayed visible for a moment. */
const SeenMark = ({ onSeen }: { onSeen: () => void }) => {
  const mark = useRef<HTMLSpanElement>(null);
  const tellSeen = useEffectEvent(onSeen);
  useEffect(() => {
    let delay = 0;
    let timer: ReturnType<typeof setTimeout> | undefined;
    // A busy browser reports several changes at once, the oldest first.
    const watch = new IntersectionObserver((changes) => {
      clearTimeout(timer);
      if (changes.at(-1)!.isIntersecting) timer = setTimeout(() => tellSeen(), delay);
      delay = SEEN_AFTER_MS;
    });
    watch.observe(mark.current!);
    return () => {
      clearTimeout(timer);
      watch.disconnect();
    };
  }, []);
  return <span ref={mark} className="block" />;
};
