import { Broadcast } from '@/core/values/broadcast';
import { RecordChanges } from '@/core/values/record_changes';
import type { ChatMessage } from './messages/chat_message';
import type { TypingSignal } from './messages/payloads/signals';

/** A message appeared in a conversation: it arrived, or it was created here and is still to be sent. */
export const newMessages = new Broadcast<ChatMessage>();

/** A message was sent, recalled, read, translated, deleted or failed; without an id a whole history changed. */
export const messageChanges = new RecordChanges<ChatMessage>();

/** The other one of a one-to-one chat has read whatever was said until then. */
export const peerReadings = new Broadcast<{ userId: string; until: Date }>();

/** The other one of a one-to-one chat began to write, or stopped. */
export const typingSignals = new Broadcast<TypingSignal & { conversationId: string }>();
