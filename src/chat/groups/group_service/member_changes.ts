import { ChatOperationError, checkGroupResult } from '@/chat/service/chat_errors';
import { groupChanges } from '@/chat/service/social/joined_groups';
import { currentChatUserId } from '@/core/session/session';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import type { ChatAnswer } from '@/platform/chat_sdk/records';
import { groupRoles } from './group_rights';

/* What changes for members of a group. Only the chat service knows of these. People go by their chat user ids. */

/** For ever, in seconds. */
export const ENDLESS_MUTE = 4_294_967_295;

export const kickGroupMember = (groupId: string, userIds: string[]) =>
  change(groupId, '移除群成员', () => chatSdk.kick(groupId, userIds));

export const setGroupMemberRole = (groupId: string, userId: string, isAdmin: boolean) =>
  change(groupId, '设置群成员角色', () =>
    chatSdk.setRole(groupId, userId, isAdmin ? groupRoles.admin : groupRoles.member),
  );

/** 0 seconds end a mute. */
export const muteGroupMember = (groupId: string, userId: string, seconds: number) =>
  change(groupId, '设置群成员禁言', () => chatSdk.mute(groupId, userId, seconds));

/** An empty one gives the user his own name back. */
export async function setMyGroupNameCard(groupId: string, nameCard: string): Promise<void> {
  const myId = currentChatUserId()?.trim();
  if (!myId) throw new ChatOperationError('修改群昵称', -1, '', 'group');
  await change(groupId, '修改群昵称', () => chatSdk.setNameCard(groupId, myId, nameCard));
}

const CANNOT_COME = 4;

/** Some may have to agree first, or others for them. Who cannot come makes it a failure. */
export async function inviteGroupMembers(groupId: string, userIds: string[]): Promise<void> {
  const results = await change(groupId, '邀请群成员', () => chatSdk.invite(groupId, userIds));
  if (results.every(({ result }) => result >= 1 && result < CANNOT_COME)) return;
  throw new ChatOperationError('邀请群成员', -1, '', 'group');
}

async function change<T>(groupId: string, operation: string, call: () => Promise<ChatAnswer<T>>): Promise<T> {
  const answer = checkGroupResult(await call(), operation);
  groupChanges.tell(groupId);
  return answer;
}
