import { currentChatUserId } from '@/core/session/session';
import type { Message, OfflinePush, SendOptions } from '@/platform/chat_sdk/records';
import { iosSoundFileOf, rawSoundCandidates, soundWithKey } from '../alerts/message_sound';
import { conversationStore } from '../conversations/conversation_store';
import { chatPreferences } from '../preferences/chat_preferences';
import { notificationPreferences } from '../preferences/notification_preferences';

export function sendOptionsFor({ conversationId, userId, groupId, cloudCustomData }: Message): SendOptions {
  const isCommunity = conversationStore.conversationById(conversationId)?.groupType === 'Community';
  return {
    ...(groupId ? { groupId } : { userId }),
    priority: 2,
    needReadReceipt: chatPreferences.showReadStatus && !isCommunity,
    cloudCustomData,
    // For the receiver, a one-to-one chat is named after the sender.
    offlinePush: offlinePushFrom(groupId ? conversationId : `c2c_${currentChatUserId()}`),
  };
}

/** The push notification for receivers who are offline. A tap opens the conversation. */
function offlinePushFrom(conversationID: string): OfflinePush {
  const sound = soundWithKey(notificationPreferences.preferences.soundKey);
  const androidSound = rawSoundCandidates(sound)[0]!;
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
