import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import { openGroupChat } from '@/chat_service/open_chat';
import { isOperationRunning } from '@/core/values/keyed_operations';
import { isInGroup } from '@/groups/group_service/group_admission';
import { type UserProfile, userDisplayName } from '@/people/user_profile';
import { PillButton } from '@/ui_kit/basics/action_buttons';
import { ContactRow } from '@/ui_kit/lists/contact_row';
import { push } from '@/ui_kit/navigation';
import type { SearchScreen } from './search_screen';
import type { SearchHit } from './search_sources';

interface RowProps {
  screen: SearchScreen;
  hit: SearchHit;
}

/** A search result. A tap opens its page. */
export const SearchHitRow = observer(({ screen, hit }: RowProps) => {
  /** Opening a result saves the search term. */
  const leads = (open: () => unknown) => () => {
    screen.remember();
    open();
  };
  switch (hit.kind) {
    case 'provider': {
      const { provider } = hit;
      const { publicUserId, displayName, avatarUrl, shop, introduction } = provider;
      return (
        <ContactRow
          id={publicUserId}
          name={displayName}
          avatarUrl={avatarUrl}
          subtitle={shop?.shopName || introduction}
          onTap={leads(() => push(pages.providerPage, { publicUserId, detail: provider }))}
        />
      );
    }
    case 'user': {
      const { user } = hit;
      return (
        <ContactRow
          id={user.imUserId}
          name={userDisplayName(user)}
          avatarUrl={user.avatar}
          subtitle={user.username && `ID：${user.username}`}
          trailing={<FollowMark screen={screen} user={user} />}
          onTap={leads(() => push(pages.userCard, { userId: user.id, known: user }))}
        />
      );
    }
    case 'foundGroup': {
      const { imGroupId, groupName, faceUrl, groupNo } = hit.group;
      const name = groupName || '群聊';
      const isIn = isInGroup(imGroupId);
      const open = leads(() =>
        isIn ? openGroupChat(imGroupId, { name, avatar: faceUrl }) : push(pages.findGroup, { groupNo }),
      );
      return (
        <ContactRow
          id={imGroupId}
          name={name}
          avatarUrl={faceUrl}
          isGroup
          subtitle={`群号 ${groupNo}`}
          trailing={isIn ? <Mark text="已加入" /> : <PillButton label="查看" onTap={open} />}
          onTap={open}
        />
      );
    }
    case 'joinedGroup': {
      const { conversation, matchedMembers } = hit;
      const { targetId, name, avatar } = conversation;
      return (
        <ContactRow
          id={targetId}
          name={name}
          avatarUrl={avatar}
          isGroup
          subtitle={matchedMembers.length ? `群成员：${matchedMembers.join('、')}` : '已加入群聊'}
          onTap={leads(() => openGroupChat(targetId, { name, avatar }))}
        />
      );
    }
    case 'conversation': {
      const { conversation, count, messages } = hit;
      const { id, targetId, name, avatar, type } = conversation;
      return (
        <ContactRow
          id={targetId}
          name={name}
          avatarUrl={avatar}
          isGroup={type === 'group'}
          subtitle={`${count} 条相关消息 · ${messages[0]!.text.replace(/\[e:[^\]]*\]/g, '[表情]')}`}
          onTap={leads(() => push(pages.chatHistorySearch, { conversationId: id, keyword: screen.keyword }))}
        />
      );
    }
    case 'post': {
      const { id, authorName, authorAvatar, content } = hit.post;
      return (
        <ContactRow
          id={`community:${id}`}
          name={authorName}
          avatarUrl={authorAvatar}
          subtitle={content}
          onTap={leads(() => push(pages.moment, { momentId: id }))}
        />
      );
    }
  }
});

const Mark = ({ text }: { text: string }) => (
  <span className="rounded-full bg-accent-tint px-9 py-4 text-11 font-semibold text-accent">{text}</span>
);

const FollowMark = observer(({ screen, user }: { screen: SearchScreen; user: UserProfile }) => {
  if (user.isSelf) return <Mark text="本人" />;
  if (user.following) return <Mark text="已关注" />;
  const isBusy = isOperationRunning(`follow:${user.id}`);
  return <PillButton label="关注" primary busy={isBusy} onTap={() => screen.follow(user)} />;
});
