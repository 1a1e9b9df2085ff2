import { platformNoticeService } from '@/chat/message_centre/notice_service';
import { conversationStore } from '@/chat/service/conversations/conversation_store';
import { newFollowers } from '@/chat/service/social/new_followers';
import { communityUnread } from '@/community/unread_counts';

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
