import { type ChatConversation, parseConversationId } from '@/chat_service/conversations/conversation';
import { GroupAvatar } from '@/groups/group_marks';
import { CountBadge, OnlineDot } from '@/ui_kit/chips/badges';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';

interface ConversationPictureProps {
  conversation: Pick<ChatConversation, 'id' | 'name' | 'avatar'>;
  size: number;
}

/** Round for people, square for groups. */
export const ConversationPicture = ({
  conversation: { id, name, avatar },
  size,
}: ConversationPictureProps) => {
  const target = parseConversationId(id);
  return target?.type === 'group' ? (
    <GroupAvatar id={target.targetId} url={avatar} size={size} />
  ) : (
    <InitialAvatar id={id} name={name} url={avatar} size={size} />
  );
};

interface ConversationAvatarProps {
  conversation: Pick<ChatConversation, 'id' | 'name' | 'avatar' | 'unreadCount' | 'doNotDisturb'>;
  size: number;
  isOnline?: boolean;
  showUnread?: boolean;
}

/** The border of the marks takes the colour `--behind`. */
export const ConversationAvatar = ({ conversation, size, isOnline, showUnread }: ConversationAvatarProps) => {
  const { unreadCount, doNotDisturb } = conversation;
  return (
    <span className="relative block shrink-0">
      <ConversationPicture conversation={conversation} size={size} />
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
