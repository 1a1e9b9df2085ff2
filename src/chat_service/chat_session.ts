import { reaction } from 'mobx';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import {
  type ConversationEvents,
  elemTypes,
  type GroupEvents,
  type Message,
  type MessageEvents,
} from '@/platform/chat_sdk/records';
import { platformName } from '@/platform/device';
import type { LifecycleState } from '@/platform/host_channels';
import { lifecycle } from '@/platform/lifecycle';
import { enterBackground, enterForeground } from '@/platform/push';
import { chatService, notifyReceipts } from './chat_service';
import { conversationIdOf } from './conversations/conversation';
import { conversationStore } from './conversations/conversation_store';
import { typingMarks } from './conversations/typing_marks';
import { hallSignals, rejoinHallGroups } from './groups/group_channels';
import { chatLogin } from './login/chat_login';
import { imConfig } from './login/im_runtime_config';
import { historyChanges, messageChanges, newMessages, typingSignals } from './message_news';
import { objectIn } from './messages/json_values';
import { newsIn } from './messages/message_order';
import { isHallSignal, readTypingSignal } from './messages/payloads/signals';
import { platformNoticeService } from './notice_service';
import { chatPreferences } from './preferences/chat_preferences';
import { outbox } from './sending/outbox';

/** Subscribes to the events of the chat service. Called once at start-up. */
export function startChatSession() {
  chatSdk.listen({ ...conversationEvents, ...messageEvents, ...groupEvents });
  reaction(
    () => chatLogin.state === 'online',
    (isOnline) => isOnline && catchUp(),
    { fireImmediately: true },
  );
  // The user may have closed another window before it could send its messages.
  reaction(
    () => lifecycle.state === 'resumed',
    (isBack) => isBack && outbox.sendAll(),
  );
  reaction(() => noticesChat()?.unreadCount, readNotices);
  reaction(() => lifecycle.state, tellWhereabouts);
}

/** Tells the push service whether the app is in the background, with the unread count for its icon. */
function tellWhereabouts(state: LifecycleState) {
  if (chatLogin.state !== 'online' || platformName() === 'ohos' || state === 'inactive') return;
  const telling = state === 'resumed' ? enterForeground() : enterBackground(conversationStore.totalUnread);
  telling.catch(() => undefined);
}

/** Loads what was missed before the login or during a break. Open chats do this by themselves. */
function catchUp() {
  outbox.sendAll();
  platformNoticeService.bumpNoticeChanges();
  void rejoinHallGroups();
  conversationStore.shareDrafts();
  void conversationStore.reload();
}

const conversationEvents: ConversationEvents = {
  syncStarted: () => setSyncState('syncing'),
  syncFinished: () => setSyncState('idle'),
  syncFailed: () => setSyncState('failed'),
  added: (conversations) => conversationStore.applyChanged(conversations),
  changed: (conversations) => conversationStore.applyChanged(conversations),
  deleted: (ids) => conversationStore.remove(ids),
  totalUnreadChanged: (total) => conversationStore.setTotalUnread(total),
};

const messageEvents: MessageEvents = {
  reconnected: outbox.sendAll,
  newMessage: (message) => takeSignal(message) || takeMessage(message),
  modified: (message) => messageChanges.notify(message.msgId, newsIn(chatService.read(message))),
  revoked: (id) => messageChanges.notify(id, { status: 'revoked' }),
  sendProgress: ({ msgId }, progress) => messageChanges.notify(msgId, { progress }),

  c2cReceipts(receipts) {
    if (chatPreferences.showReadStatus) for (const { msgId } of receipts) chatService.markPeerRead(msgId);
  },

  groupReceipts(receipts) {
    if (chatPreferences.showReadStatus) notifyReceipts(receipts);
  },
};

const groupEvents: GroupEvents = {
  groupChanged(groupId, left) {
    // Members who rejoin can see the messages that they missed.
    if (left === false) historyChanges.send(conversationIdOf({ type: 'group', targetId: groupId }));
  },
};

const setSyncState = (state: typeof conversationStore.syncState) => {
  conversationStore.syncState = state;
};

/** Handles signals, which arrive as messages but are not shown. Returns false for real messages. */
function takeSignal({ elemType, elem, isSelf, groupId, conversationId, serverTime }: Message): boolean {
  const payload = elemType === elemTypes.custom && objectIn(elem.data);
  if (!payload) return false;
  if (isHallSignal(payload)) {
    hallSignals.send(payload);
    return true;
  }
  const typing = readTypingSignal(payload);
  if (typing && !isSelf && !groupId) {
    const sentAt = typing.sentAt || serverTime * 1000;
    typingMarks.take(conversationId, typing.isTyping, sentAt);
    typingSignals.send({ ...typing, sentAt, conversationId });
  }
  return typing !== undefined;
}

function takeMessage(told: Message) {
  const message = chatService.read(told);
  if (!message.isSelf) typingMarks.clear(message.conversationId);
  newMessages.send(message);
}

const noticesChat = () => {
  const targetId = imConfig.current?.businessNoticeSender;
  return targetId
    ? conversationStore.conversationById(conversationIdOf({ type: 'c2c', targetId }))
    : undefined;
};

/** Marks platform notices as read in the chat, because they are listed on a page of their own. */
async function readNotices() {
  // The unread counts arrive right after the notice.
  await null;
  const chat = noticesChat();
  if (!chat?.unreadCount) return;
  conversationStore.markReadLocally(chat.id);
  await chatService.markRead(chat).catch(() => undefined);
}
