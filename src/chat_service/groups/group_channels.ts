import { Broadcast } from '@/core/values/broadcast';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import { ALREADY_MEMBER, ChatOperationError } from '../chat_errors';
import type { Payload } from '../messages/payloads/payload';

/** Signals that the platform sends to the group of the order hall. */
export const hallSignals = new Broadcast<Payload>();

/** The groups were rejoined after a break, during which signals were missed. */
export const hallReconnected = new Broadcast<void>();

/** The number of pages that use each group. */
const holders = new Map<string, number>();

/** Joins a group, or counts another page. If it throws, there is nothing to release. */
export async function acquireHallGroup(groupId: string): Promise<void> {
  const count = (holders.get(groupId) ?? 0) + 1;
  holders.set(groupId, count);
  if (count > 1 || (await join(groupId))) return;
  if (holders.get(groupId) === 1) holders.delete(groupId);
  throw new ChatOperationError('加入群聊', -1);
}

/** Leaves the group when the last page releases it. */
export function releaseHallGroup(groupId: string) {
  const count = holders.get(groupId) ?? 0;
  if (count > 1) holders.set(groupId, count - 1);
  else if (holders.delete(groupId)) void chatSdk.quit(groupId);
}

export async function rejoinHallGroups(): Promise<void> {
  await Promise.all([...holders.keys()].map(join));
  hallReconnected.send();
}

async function join(groupId: string): Promise<boolean> {
  const { code } = await chatSdk.join(groupId, '');
  return code === 0 || code === ALREADY_MEMBER;
}
