import { parseConversationId } from '@/chat_service/conversations/conversation';
import { readJson } from '@/core/network/json';
import { isJsonObject, type JsonObject, objectOrUndefined, textOf } from '@/core/values/readers';
import type { PushTap } from '@/platform/push';

/** The target of platform notices. All other targets are conversation ids. */
export const PLATFORM_NOTICES = 'platform_notices';

const MAX_PAYLOAD_LENGTH = 16_384;

/** Returns "c2c_…" or "group_…", or undefined for anything else. */
export const readConversationId = (text: string): string | undefined =>
  parseConversationId(text) && text.trim();

/** Returns the target of a tapped notification. */
export function readPushTarget({ payload, userId, groupId }: PushTap): string | undefined {
  const json = readPayload(payload.trim());
  if (json?.schema === 'orvendi.biz.notice.v1') return PLATFORM_NOTICES;
  return conversationWith(userId, groupId) ?? (json && conversationIn(json));
}

function readPayload(text: string): JsonObject | undefined {
  if (!text || text.length > MAX_PAYLOAD_LENGTH) return undefined;
  try {
    const json: unknown = readJson(text);
    return objectOrUndefined(json);
  } catch {
    return undefined;
  }
}

/** Push vendors wrap the original payload under "px". */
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
