import { Broadcast } from '@/core/values/broadcast';
import { RecordChanges } from '@/core/values/record_changes';
import type { ChatMessage } from './messages/chat_message';
import type { TypingSignal } from './messages/payloads/signals';

/*
 * The road of a message: `chat_session` hears of it from the chat service, `chat_service` reads it, and here it is
 * told to whoever listens: open chats, the list of chats, banners, gift effects. Own messages come from
 * the outbox and take the same road, so nobody has to put them anywhere.
 */

/** A message appeared in a conversation: it arrived, or it was created here and is still to be sent. */
export const newMessages = new Broadcast<ChatMessage>();

/** A message was sent, recalled, read, translated, deleted or failed. */
export const messageChanges = new RecordChanges<ChatMessage>();

/** The id of a conversation whose history was cleared, or can be seen again. */
export const historyChanges = new Broadcast<string>();

/** The chat service has refused an own message. The user has been told why. */
export const refusedMessages = new Broadcast<ChatMessage>();

/** The other one of a one-to-one chat has read whatever was said until then. */
export const peerReadings = new Broadcast<{ userId: string; until: Date }>();

/** The other one of a one-to-one chat began to write, or stopped. */
export const typingSignals = new Broadcast<TypingSignal & { conversationId: string }>();
