import { currentChatUserId } from '@/core/session/session';
import type { OfflinePush } from '@/platform/chat_sdk/records';
import { iosSoundFileOf, rawSoundCandidates, soundWithKey } from '../alerts/message_sound';
import type { ChatConversation } from '../conversations/conversation';
import { notificationPreferences } from '../preferences/notification_preferences';

/** What the phones of those who are not there show of a message. A tap on it leads them to this chat. */
export function buildOfflinePushInfo({ id, type }: Pick<ChatConversation, 'id' | 'type'>): OfflinePush {
  const sound = soundWithKey(notificationPreferences.preferences.soundKey);
  const androidSound = rawSoundCandidates(sound)[0]!;
  // To the receiver of a one-to-one message the chat is the one with its sender.
  const conversationID = type === 'group' ? id : `c2c_${currentChatUserId()}`;
  return {
    title: 'Tavrel',
    desc: '你收到一条新消息',
    ext: JSON.stringify({ px: { conversationID } }),
    iosSound: iosSoundFileOf(sound),
    androidSound,
    oppoCategory: 'IM',
    vivoCategory: 'IM',
    fcmChannel: androidSound,
  };
}
