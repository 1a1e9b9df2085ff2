import type { ChatMessage } from '@/chat_service/messages/chat_message';

/** A sample text message with the current time. `own` overrides its fields. */
export const sampleMessage = (own: Partial<ChatMessage> = {}): ChatMessage => ({
  id: 'm1',
  conversationId: 'c2c_im_nanzhi',
  senderId: own.isSelf ? 'im_me' : 'im_nanzhi',
  senderName: own.isSelf ? '阿星' : '南枝',
  publicName: own.isSelf ? '阿星' : '南枝',
  isSelf: false,
  kind: 'text',
  time: new Date(),
  status: 'sent',
  isRead: false,
  text: '',
  fileSize: 0,
  duration: 0,
  seq: 1,
  random: 1,
  readCount: 0,
  unreadCount: 0,
  atUserIds: [],
  mergedAbstracts: [],
  progress: 100,
  isHidden: false,
  payload: {},
  isFromPlatform: false,
  ...own,
});
