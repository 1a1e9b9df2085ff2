import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { CountBadge, OnlineDot } from '@/ui_kit/chips/badges';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';

interface ConversationAvatarProps {
  conversation: Pick<ChatConversation, 'id' | 'type' | 'name' | 'avatar' | 'unreadCount' | 'doNotDisturb'>;
  size: number;
  isOnline?: boolean;
  showUnread?: boolean;
}

/** Round for people, square for groups. The border of the marks takes the colour `--behind`. */
export const ConversationAvatar = ({ conversation, size, isOnline, showUnread }: ConversationAvatarProps) => {
  const { id, type, name, avatar, unreadCount, doNotDisturb } = conversation;
  return (
    <span className="relative block shrink-0">
      <InitialAvatar
        id={id}
        name={name}
        url={avatar}
        size={size}
        radius={type === 'group' ? size / 3 : undefined}
      />
      {isOnline && (
        <span className="absolute -end-1 -bottom-1">
          <OnlineDot />
        </span>
      )}
      {showUnread && unreadCount > 0 && (
        <span className="absolute -end-4 -top-4">
          <CountBadge count={unreadCount} muted={doNotDisturb} />
        </span>
      )}
    </span>
  );
};
