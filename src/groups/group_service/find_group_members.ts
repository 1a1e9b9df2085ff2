import { checkGroupResult } from '@/chat_service/chat_errors';
import { loadGroupMembers } from '@/chat_service/groups/group_reads';
import { inBatches } from '@/core/values/list_readers';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';

const BATCH_SIZE = 20;

/** Returns which of these chat user ids are members. */
export async function findGroupMembers(groupId: string, userIds: readonly string[]): Promise<Set<string>> {
  const wanted = new Set(userIds.filter(Boolean));
  try {
    return await queryMembers(groupId, [...wanted]);
  } catch {
    return findAmongAll(groupId, wanted);
  }
}

async function queryMembers(groupId: string, userIds: readonly string[]): Promise<Set<string>> {
  const found = new Set<string>();
  for (const batch of inBatches(userIds, BATCH_SIZE)) {
    const members = checkGroupResult(await chatSdk.membersInfo(groupId, batch), '查询群成员');
    for (const { userId } of members) found.add(userId);
  }
  found.delete('');
  return found;
}

async function findAmongAll(groupId: string, wanted: ReadonlySet<string>): Promise<Set<string>> {
  const found = new Set<string>();
  let next: string | undefined;
  do {
    const { members, nextSeq } = await loadGroupMembers(groupId, next);
    for (const { userId } of members) if (wanted.has(userId)) found.add(userId);
    next = nextSeq;
  } while (next);
  return found;
}
