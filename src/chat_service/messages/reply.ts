import { isJsonObject, type JsonObject, textOf } from '@/core/values/readers';
import type { ChatMessage } from './chat_message';
import { elemTypeOf } from './elem_kinds';
import { objectIn } from './json_values';
import { kindSummary } from './summaries';

/** Data sent with a reply, so that the quote can be shown without loading the quoted message. */
export function buildReplyData(quoted: ChatMessage): JsonObject {
  const senderName = quoted.publicName || '原消息';
  const summary = kindSummary(quoted) || '消息内容不可用';
  const timestamp = Math.floor(quoted.time.getTime() / 1000);
  const elemType = elemTypeOf[quoted.kind];
  return {
    messageReply: {
      messageID: quoted.id,
      messageAbstract: JSON.stringify({ summary, elemType, timestamp }),
      messageSender: senderName,
      messageType: elemType,
      version: 1,
    },
    kelvaroReply: { version: 1, messageId: quoted.id, senderName, preview: summary, timestamp },
  };
}

/** Reads the quote of a reply, including the format of other clients. */
export function readReplyData({ kelvaroReply, messageReply }: JsonObject) {
  if (isJsonObject(kelvaroReply)) {
    const { messageId, senderName, preview } = kelvaroReply;
    return replyFields(messageId, senderName, preview);
  }
  if (!isJsonObject(messageReply)) return {};
  const { messageID, messageSender, messageAbstract } = messageReply;
  return replyFields(messageID, messageSender, objectIn(messageAbstract)?.summary ?? messageAbstract);
}

const replyFields = (messageId: unknown, senderName: unknown, preview: unknown) => ({
  replyMessageId: textOf(messageId) || undefined,
  replySenderName: textOf(senderName) || undefined,
  replyPreview: textOf(preview) || undefined,
});
