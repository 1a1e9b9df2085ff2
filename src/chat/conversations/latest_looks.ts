import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { joinedGroups } from '@/people/joined_groups';
import { socialRelations } from '@/people/social_relations';

/** A conversation under the name and picture that its person or group has by now. */
export function withLatestLooks(conversation: ChatConversation): ChatConversation {
  const { type, targetId, name, avatar } = conversation;
  if (type === 'group') {
    const group = joinedGroups.groups.find(({ groupId }) => groupId === targetId);
    return { ...conversation, name: group?.name || name, avatar: group?.faceUrl || avatar };
  }
  const person = socialRelations.findRelation(targetId);
  return {
    ...conversation,
    name: person?.remark || person?.nickname || name,
    avatar: person?.avatar || avatar,
  };
}
