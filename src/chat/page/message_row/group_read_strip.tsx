import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { Tappable } from '@/ui_kit/basics/tappable';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import ChevronIcon from '~icons/ic/round-chevron-right';

export interface MessageReader {
  id: string;
  name: string;
  avatar: string | undefined;
}

interface GroupReadStripProps {
  message: ChatMessage;
  /** The first readers. */
  readers?: readonly MessageReader[];
  onTap?: () => void;
}

/** Shows below an own message in a group who has read it. */
export const GroupReadStrip = ({ message, readers = [], onTap }: GroupReadStripProps) => {
  const label = readReceiptLabel(message);
  if (!label) return null;
  return (
    <Tappable
      key={label}
      data-testid="im-group-read-strip"
      onTap={onTap}
      className={`tap grounded mt-5 flex animate-appear items-center text-11 font-semibold ${label === '全部已读' ? 'text-accent' : 'text-secondary'}`}
    >
      {readers.slice(0, 3).map(({ id, name, avatar }, index) => (
        <span
          key={id}
          className="-me-5 rounded-full border border-[var(--color-page-background)]"
          style={{ zIndex: 3 - index }}
        >
          <InitialAvatar id={id} name={name} url={avatar} size={14} />
        </span>
      ))}
      <span className={readers.length ? 'ms-10' : ''}>{label}</span>
      <ChevronIcon className="size-13" />
    </Tappable>
  );
};

function readReceiptLabel({ readCount, unreadCount, status }: ChatMessage): string | undefined {
  if (status !== 'sent' || readCount < 1) return undefined;
  return unreadCount < 1 ? '全部已读' : `${readCount}人已读`;
}
