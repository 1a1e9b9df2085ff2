import { ALREADY_MEMBER, checkGroupResult } from '@/chat_service/chat_errors';
import { checkMembership } from '@/chat_service/groups/group_reads';
import {
  applicationKey,
  type GroupApplication,
  groupChanges,
  joinedGroups,
} from '@/chat_service/groups/joined_groups';
import { sendOnce } from '@/core/network';
import { runKeyedOperation } from '@/core/values/keyed_operations';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import { type NewGroup, sendNewGroup } from './group_api';
import { reloadGroups, requireFairName } from './group_changes';
import type { GroupListItem } from './group_records';
import { isOwner } from './group_rights';

/* Joining and creating groups. */

export const isInGroup = (groupId: string): boolean =>
  joinedGroups.groups.some((group) => group.groupId === groupId);

/** Reloads the user's groups before it returns false. */
export async function isGroupJoined(groupId: string): Promise<boolean> {
  if (groupId && !isInGroup(groupId)) await joinedGroups.loadJoinedGroups();
  return isInGroup(groupId);
}

/** Returns whether the user is a member now. If not, the request waits for approval. */
export const joinGroup = (groupId: string, message: string): Promise<boolean> =>
  runKeyedOperation(`join-group:${groupId}`, async () => {
    const answer = await chatSdk.join(groupId, message);
    if (answer.code !== ALREADY_MEMBER) checkGroupResult(answer, '申请加群');
    await reloadGroups();
    // The reload may have failed.
    return answer.code === ALREADY_MEMBER || isInGroup(groupId) || !!(await checkMembership(groupId));
  });

type NewChat = Pick<GroupListItem, 'imGroupId' | 'groupName' | 'faceUrl'>;

export async function createGroup(group: NewGroup): Promise<NewChat> {
  requireFairName(group.name, '群名称');
  const created = await sendOnce({
    kind: 'group',
    content: group,
    clue: { name: group.name, known: joinedGroups.groups.map(({ groupId }) => groupId) },
    takesNoId: true,
    send: (): Promise<NewChat> => sendNewGroup(group),
    async find({ clue }) {
      await joinedGroups.loadJoinedGroups();
      const found = joinedGroups.groups.find(
        (one) => isOwner(one) && one.name === clue.name && !clue.known.includes(one.groupId),
      );
      return found && { imGroupId: found.groupId, groupName: found.name, faceUrl: found.faceUrl };
    },
  });
  await reloadGroups();
  return created;
}

/** Accepts or refuses an application. Afterwards the list also shows what other admins have decided. */
export const handleGroupApplication = (
  application: GroupApplication,
  accept: boolean,
  reason = '',
): Promise<void> =>
  runKeyedOperation(applicationKey(application), async () => {
    try {
      checkGroupResult(
        accept
          ? await chatSdk.accept(application.original, '')
          : await chatSdk.refuse(application.original, reason),
        accept ? '同意入群申请' : '拒绝入群申请',
      );
      joinedGroups.closeApplication(application);
      groupChanges.notify(application.groupId);
    } finally {
      await joinedGroups.loadGroupApplications().catch(() => undefined);
    }
  });
