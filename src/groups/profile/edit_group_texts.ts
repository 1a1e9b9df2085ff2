import type { GroupProfile } from '@/chat_service/groups/group_reads';
import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import { openTextEditPage } from '@/ui_kit/prompts/text_edit_page';
import { askShortText } from '@/ui_kit/prompts/text_prompt_sheet';
import { needsRenaming, setGroupIntroduction, setGroupNotice } from '../group_service/group_changes';

/** None when there is nothing to change. */
export async function askGroupName(group: GroupProfile, maxLength: number): Promise<string | undefined> {
  const name = await askShortText({ title: '群名称', initialText: group.name, maxLength });
  return name && needsRenaming(group, name) ? name : undefined;
}

export async function editGroupIntro(group: GroupProfile, initialText: string) {
  const isSaved = await openTextEditPage({
    title: '群简介',
    hint: '介绍一下这个群',
    initialText,
    maxLength: 500,
    draftKey: `group_intro_${group.groupId}`,
    onSave: (text) => setGroupIntroduction(group, text),
  });
  if (isSaved) showSuccessToast('群简介已更新');
}

export async function editGroupNotice(group: GroupProfile, initialText: string) {
  let published = '';
  const isSaved = await openTextEditPage({
    title: '群公告',
    hint: '所有成员进群都会看到；清空后发布即清除公告',
    initialText,
    maxLength: 10_000,
    draftKey: `group_notice_${group.groupId}`,
    saveLabel: '发布',
    onSave: (text) => {
      published = text;
      return setGroupNotice(group, text);
    },
  });
  if (isSaved) showSuccessToast(published ? '群公告已发布' : '群公告已清除');
}
