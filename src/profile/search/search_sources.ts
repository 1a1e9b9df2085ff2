import type { ChatConversation } from '@/chat_service/conversations/conversation';
import { conversationStore } from '@/chat_service/conversations/conversation_store';
import { type GroupSearchHit, searchJoinedGroups } from '@/chat_service/groups/group_reads';
import { searchMessages } from '@/chat_service/history_search';
import type { ChatMessage } from '@/chat_service/messages/chat_message';
import { callApi, requireJsonObject } from '@/core/network';
import { type JsonObject, textOf, valueIn } from '@/core/values/readers';
import { isGroupJoined } from '@/groups/group_service/group_admission';
import { resolveGroup } from '@/groups/group_service/group_api';
import type { GroupListItem } from '@/groups/group_service/group_records';
import { readRelationProfile, type UserProfile } from '@/people/user_profile';
import type { PublicProviderDetail } from '@/provider/public/public_provider';
import { fetchProviderPage } from '@/provider/public/public_provider_api';

/** A search result of any kind. */
export type SearchHit =
  | { kind: 'provider'; provider: PublicProviderDetail }
  | { kind: 'user'; user: UserProfile }
  /** A group found by its number. The user may not be a member. */
  | { kind: 'foundGroup'; group: GroupListItem }
  | ({ kind: 'joinedGroup' } & GroupSearchHit)
  | ({ kind: 'conversation' } & MessageHits)
  | { kind: 'post'; post: CommunityHit };

interface MessageHits {
  conversation: ChatConversation;
  /** May exceed the number of messages in the response. */
  count: number;
  /** Newest first. */
  messages: readonly ChatMessage[];
}

interface CommunityHit {
  id: string;
  authorName: string;
  authorAvatar: string | undefined;
  content: string;
}

export interface FoundHits {
  hits: readonly SearchHit[];
  total: number;
}

const all = (hits: readonly SearchHit[]): FoundHits => ({ hits, total: hits.length });

export async function findProviders(words: string): Promise<FoundHits> {
  const { rows } = await fetchProviderPage(1, { keyword: words.toLowerCase() });
  return all(rows.map((provider) => ({ kind: 'provider', provider })));
}

/** Finds a user by their exact ID. */
export async function findUser(words: string): Promise<FoundHits> {
  const user = await callApi('GET', '/app/search/users', '按用户 ID 搜索', {
    query: { userId: words },
    read: (data) =>
      data == null ? undefined : readRelationProfile(requireJsonObject(data, '用户搜索结果格式异常')),
  });
  return all(user ? [{ kind: 'user', user }] : []);
}

/** Finds the user's own groups by name, and any group by its number. */
export async function findGroups(words: string): Promise<FoundHits> {
  const [joined, numbered] = await Promise.all([searchJoinedGroups(words), findGroupByNumber(words)]);
  const others = joined.filter(({ conversation }) => conversation.targetId !== numbered?.imGroupId);
  return all([
    ...(numbered ? [{ kind: 'foundGroup', group: numbered } as const] : []),
    ...others.map((hit) => ({ kind: 'joinedGroup', ...hit }) as const),
  ]);
}

async function findGroupByNumber(words: string): Promise<GroupListItem | undefined> {
  if (!/^\d{4,16}$/.test(words)) return undefined;
  const group = await resolveGroup(words).catch((error: Error) => {
    if (error.message.includes('群不存在')) return undefined;
    throw error;
  });
  if (group) await isGroupJoined(group.imGroupId).catch(() => false);
  return group;
}

const MAX_MESSAGES = 100;

export async function findMessages(words: string): Promise<FoundHits> {
  const { conversations } = await searchMessages(words, { pageSize: MAX_MESSAGES });
  const found = await Promise.all(
    conversations.map(async ({ conversationId, count, messages }) => {
      const conversation = messages.length && (await conversationStore.findConversation(conversationId));
      return conversation ? { kind: 'conversation' as const, conversation, count, messages } : undefined;
    }),
  );
  return all(
    found
      .filter((hit) => hit !== undefined)
      .sort((one, other) => other.messages[0]!.time.getTime() - one.messages[0]!.time.getTime()),
  );
}

/** Finds the posts of the user with this ID. */
export async function findPosts(words: string, pageNum = 1): Promise<FoundHits> {
  const { rows, total } = await callApi('GET', '/app/community/search', '按用户 ID 加载社区内容', {
    query: { userId: words, pageNum, pageSize: 20 },
    readRow: readCommunityHit,
  });
  return { hits: rows.map((post) => ({ kind: 'post', post })), total };
}

const readCommunityHit = (json: JsonObject): CommunityHit => ({
  id: textOf(valueIn(json, 'id', 'momentsId')),
  authorName: textOf(valueIn(json, 'userName', 'authorName', 'nickname', 'username')) || '用户',
  authorAvatar: textOf(valueIn(json, 'userAvatarUrl', 'avatarUrl', 'avatar')) || undefined,
  content: textOf(json.content),
});
