import { observer } from 'mobx-react-lite';
import { Tappable } from '@/ui_kit/basics/tappable';
import { useHold } from '@/ui_kit/gestures';
import MutedIcon from '~icons/ic/round-notifications-off';
import PinIcon from '~icons/ic/round-push-pin';
import type { ChatConversation } from '../service/conversation';
import { ConversationAvatar } from './conversation_avatar';
import { ConversationPreview } from './conversation_preview';
import { formatConversationTime } from './conversation_time';

interface ConversationRowProps {
  conversation: ChatConversation;
  onTap: () => void;
  onHold: () => void;
}

export const ConversationRow = observer(({ conversation, onTap, onHold }: ConversationRowProps) => {
  const hold = useHold<HTMLButtonElement>(onHold);
  const { name, isPinned } = conversation;
  return (
    <Tappable
      ref={hold}
      onTap={onTap}
      press="tint"
      data-testid="conversation"
      className={`flex w-full items-center gap-12 px-10 py-9 text-start [--behind:var(--color-surface)] ${isPinned ? 'bg-accent/6' : ''}`}
    >
      <ConversationAvatar conversation={conversation} size={52} showUnread />
      <span className="flex min-w-0 flex-1 flex-col gap-5">
        <span className="truncate text-16 font-bold">{name}</span>
        <ConversationPreview conversation={conversation} />
      </span>
      <ConversationMarks conversation={conversation} />
    </Tappable>
  );
});

const ConversationMarks = ({ conversation }: { conversation: ChatConversation }) => {
  const { lastTime, isPinned, doNotDisturb } = conversation;
  return (
    <span className="flex shrink-0 flex-col items-end gap-6 self-start pt-4">
      <time className="text-10 text-tertiary tabular-nums">{formatConversationTime(lastTime)}</time>
      <span className="flex items-center gap-5">
        {isPinned && <PinIcon role="img" aria-label="已置顶" className="size-12 text-accent" />}
        {doNotDisturb && (
          <MutedIcon role="img" aria-label="消息免打扰" className="size-12 text-tertiary/60" />
        )}
      </span>
    </span>
  );
};
