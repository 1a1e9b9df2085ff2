import { checkGroupResult } from '@/chat_service/chat_errors';
import { conversationIdOf } from '@/chat_service/conversations/conversation';
import type { GroupProfile } from '@/chat_service/groups/group_reads';
import { groupChanges, joinedGroups, noticeKey } from '@/chat_service/groups/joined_groups';
import { outbox } from '@/chat_service/sending/outbox';
import { SessionScope } from '@/core/session/session_scope';
import { accountCopy } from '@/core/storage/device_copy';
import { AppError } from '@/core/values/errors';
import { runKeyedOperation } from '@/core/values/keyed_operations';
import { readTexts } from '@/core/values/list_readers';
import { faultOfName } from '@/people/nickname';
import { chatSdk } from '@/platform/chat_sdk/chat_sdk';
import type { UploadResult } from '@/ui_kit/files/upload';
import { dissolveGroup, saveIntroduction, saveNotice, syncGroupProfile } from './group_api';
import { changeGroupDetail } from './group_details';

/*
 * Changes of a group's profile and settings. The chat service and the backend each have a record of the group, and
 * most changes go to both. If the second step fails, the first one stays. All pages that show the group are notified.
 */

type Group = Pick<GroupProfile, 'groupId' | 'groupType'>;

export const setGroupIntroduction = (group: GroupProfile, text: string): Promise<void> =>
  changing(group, async () => {
    const saved = await saveIntroduction(group.groupId, text.trim());
    const news = { introduction: saved.imSummary };
    if (news.introduction !== group.introduction) await tellChat(group, news);
    changeGroupDetail(group.groupId, { introduction: saved.text });
    return news;
  });

/** An empty text removes the notice. */
export const setGroupNotice = (group: Group, text: string): Promise<void> =>
  changing(group, () =>
    // The notifier ignores the group's notices while this runs, because they are the user's own.
    runKeyedOperation(noticeKey(group.groupId), async () => {
      const saved = await saveNotice(group.groupId, text.trim());
      const news = await tellChat(group, { notification: saved.imSummary });
      changeGroupDetail(group.groupId, { notification: saved.text });
      return news;
    }),
  );

/** Refuses names that could pass for another group or member. */
export function requireFairName(name: string, what: string) {
  const fault = faultOfName(name, what);
  if (fault) throw new AppError(fault);
}

/** Groups whose new name has reached the chat but not the backend. Saving the same name again sends it to both. */
const halfRenamed = accountCopy('im_half_renamed_groups_v1', readTexts);

function noteHalfRenamed(groupId: string, isHalf: boolean) {
  const others = (halfRenamed.read() ?? []).filter((id) => id !== groupId);
  halfRenamed.keep(isHalf ? [...others, groupId] : others);
}

export const needsRenaming = ({ groupId, name }: GroupProfile, wanted: string): boolean =>
  isNewValue(wanted, name) || !!halfRenamed.read()?.includes(groupId);

export const updateGroupProfile = (group: Group, looks: { name: string }): Promise<void> =>
  changing(group, async () => {
    requireFairName(looks.name, '群名称');
    await tellChat(group, looks);
    noteHalfRenamed(group.groupId, true);
    await syncGroupProfile(group.groupId, looks);
    noteHalfRenamed(group.groupId, false);
    return looks;
  });

export const updateGroupAvatar = (group: Group, { ossId, url }: UploadResult): Promise<void> =>
  changing(group, async () => {
    requirePictureId(ossId);
    const news = await tellChat(group, { faceUrl: url });
    await syncGroupProfile(group.groupId, { faceOssId: ossId });
    return news;
  });

/** The backend identifies pictures by number. */
export function requirePictureId(ossId: string) {
  if (!/^\d+$/.test(ossId)) throw new AppError('头像上传结果异常，请重新选择');
}

type GroupSettings = Partial<Pick<GroupProfile, 'addOption' | 'approveOption' | 'allMuted'>>;

export const updateGroupSettings = (group: Group, settings: GroupSettings): Promise<void> =>
  changing(group, () => tellChat(group, settings));

export const transferGroupOwner = (group: Group, heirId: string): Promise<void> =>
  changing(group, () => tellChat(group, { owner: heirId }, '转让群主'));

export const quitGroup = (groupId: string): Promise<void> =>
  runKeyedOperation(`quit:${groupId}`, async () => {
    checkGroupResult(await chatSdk.quit(groupId), '退出群聊');
    await forget(groupId, true);
  });

/** The backend also dissolves the chat group. */
export const dismissGroup = (groupId: string): Promise<void> =>
  runKeyedOperation(`dismiss:${groupId}`, async () => {
    await dissolveGroup(groupId);
    await forget(groupId);
  });

/** Only a user who leaves by choice gives up the messages that are still to be sent. */
async function forget(groupId: string, hasQuit = false) {
  outbox.clear(conversationIdOf({ type: 'group', targetId: groupId }));
  joinedGroups.markLeftGroup(groupId, hasQuit);
  await reloadGroups();
}

/** Runs changes of groups and members in sequence, so that the last one wins. */
export const groupEdits = new SessionScope();

/** Whether a chosen value has to be sent. An earlier change in flight may still replace the shown one. */
export const isNewValue = <Value>(chosen: Value, shown: Value): boolean =>
  chosen !== shown || groupEdits.isChanging;

/** The steps return what is new of the group, so that open pages show it without a request. */
async function changing({ groupId }: Group, steps: () => Promise<GroupNews>): Promise<void> {
  groupChanges.notify(groupId, await groupEdits.inTurn(steps));
  await reloadGroups();
}

/** Never fails, as the change before it has succeeded. */
export const reloadGroups = () => joinedGroups.loadJoinedGroups().catch(() => undefined);

type GroupNews = Parameters<typeof chatSdk.setGroupInfo>[2];

async function tellChat(
  { groupId, groupType }: Group,
  news: GroupNews,
  operation = '修改群设置',
): Promise<GroupNews> {
  checkGroupResult(await chatSdk.setGroupInfo(groupId, groupType, news), operation);
  return news;
}
