import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { platformNoticeService } from '@/chat_service/notice_service';
import { communityUnread } from '@/community/community_unread';
import { newFollowers } from '@/people/new_followers';

/** Asks for the counts that the backend keeps. One that fails stays as it was. */
export const refreshUnreadCounts = () =>
  Promise.allSettled([
    platformNoticeService.fetchNoticeUnreadCounts(),
    communityUnread.refreshNoticeCounts(),
  ]);

/** The number on the tab of messages. Everything that is read there adds its count here. */
export const unreadOnMessagesTab = () =>
  unreadOnIcon() + platformNoticeService.unreadTotal + communityUnread.noticeTotal;

/** The number on the app's icon: what other people did. */
export const unreadOnIcon = () => conversationStore.totalUnread + newFollowers.unseen.size;
