import { parseConversationId } from '@/chat_service/conversations/conversation';
import { readJson } from '@/core/network/json';
import { isJsonObject, type JsonObject, knownObject, textOf } from '@/core/values/readers';
import type { PushTap } from '@/platform/push';

/** The target for platform notices. All others are conversation ids. */
export const PLATFORM_NOTICES = 'platform_notices';

const LONGEST_PAYLOAD = 16_384;

/** Returns "c2c_…" or "group_…"; undefined if the text is no conversation id. */
export const readConversationId = (text: string): string | undefined =>
  parseConversationId(text) && text.trim();

/** The target of a tapped notification. */
export function readPushTarget({ payload, userId, groupId }: PushTap): string | undefined {
  const json = readPayload(payload.trim());
  if (json?.schema === 'orvendi.biz.notice.v1') return PLATFORM_NOTICES;
  return conversationWith(userId, groupId) ?? (json && conversationIn(json));
}

function readPayload(text: string): JsonObject | undefined {
  if (!text || text.length > LONGEST_PAYLOAD) return undefined;
  try {
    const json: unknown = readJson(text);
    return knownObject(json);
  } catch {
    return undefined;
  }
}

/** Push vendors wrap the payload; the original one is under "px". */
function conversationIn(json: JsonObject): string | undefined {
  const wrapped = isJsonObject(json.px) ? conversationIn(json.px) : undefined;
  return (
    wrapped ??
    readConversationId(textOf(json.conversationID)) ??
    conversationWith(json.userID ?? json.userId, json.groupID ?? json.groupId)
  );
}

/** A notification that names both a user and a group is ambiguous. */
function conversationWith(userId: unknown, groupId: unknown): string | undefined {
  const [user, group] = [textOf(userId), textOf(groupId)];
  if (Boolean(user) === Boolean(group)) return undefined;
  return readConversationId(group ? `group_${group}` : `c2c_${user}`);
}
