import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { platformNoticeService } from '@/chat_service/notice_service';
import { communityUnread } from '@/community/community_unread';
import { newFollowers } from '@/people/new_followers';

/** Reloads the counts from the backend. If a request fails, the old count stays. */
export const refreshUnreadCounts = () =>
  Promise.allSettled([
    platformNoticeService.fetchNoticeUnreadCounts(),
    communityUnread.refreshNoticeCounts(),
  ]);

/** The badge of the messages tab. Add new counts here. */
export const unreadOnMessagesTab = () =>
  unreadOnIcon() + platformNoticeService.unreadTotal + communityUnread.noticeTotal;

/** The badge on the app icon: messages and new followers. */
export const unreadOnIcon = () => conversationStore.totalUnread + newFollowers.unseen.size;
