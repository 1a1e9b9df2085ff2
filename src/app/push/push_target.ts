import { parseConversationId } from '@/chat_service/conversations/conversation';
import { readJson } from '@/core/network/json';
import { isJsonObject, type JsonObject, knownObject, textOf } from '@/core/values/readers';
import type { PushTap } from '@/platform/push';

/** The notices of the platform; every other target is the id of a conversation. */
export const PLATFORM_NOTICES = 'platform_notices';

const LONGEST_PAYLOAD = 16_384;

/** "c2c_…" or "group_…", or nothing when the text names no conversation. */
export const readConversationId = (text: string): string | undefined =>
  parseConversationId(text) && text.trim();

/** Where a tapped notice leads. */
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

/** Makers' services wrap the payload: what lies under "px" is nearer to what was sent. */
function conversationIn(json: JsonObject): string | undefined {
  const wrapped = isJsonObject(json.px) ? conversationIn(json.px) : undefined;
  return (
    wrapped ??
    readConversationId(textOf(json.conversationID)) ??
    conversationWith(json.userID ?? json.userId, json.groupID ?? json.groupId)
  );
}

/** A notice that names both a person and a group does not tell where it belongs. */
function conversationWith(userId: unknown, groupId: unknown): string | undefined {
  const [user, group] = [textOf(userId), textOf(groupId)];
  if (Boolean(user) === Boolean(group)) return undefined;
  return readConversationId(group ? `group_${group}` : `c2c_${user}`);
}
