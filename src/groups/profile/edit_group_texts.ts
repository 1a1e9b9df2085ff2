import { type GroupProfile, loadGroupProfile } from '@/chat_service/groups/group_reads';
import { openTextEditPage } from '@/ui_kit/prompts/text_edit_page';
import type { TextEdit } from '@/ui_kit/prompts/text_edit_screen';
import { askShortText } from '@/ui_kit/prompts/text_prompt_sheet';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { needsRenaming, setGroupIntroduction, setGroupNotice } from '../group_service/group_changes';
import { loadWholeText } from '../group_service/group_details';

/** Returns undefined if the name stays the same. */
export async function askGroupName(group: GroupProfile, maxLength: number): Promise<string | undefined> {
  const name = await askShortText({ title: '群名称', initialText: group.name, maxLength });
  return name && needsRenaming(group, name) ? name : undefined;
}

export const editGroupIntro = (scope: ScreenScope, group: GroupProfile) =>
  editWhole(scope, group, 'introduction', {
    title: '群简介',
    hint: '介绍一下这个群',
    maxLength: 500,
    draftKey: `group_intro_${group.groupId}`,
    onSave: (text) => setGroupIntroduction(group, text),
    done: () => '群简介已更新',
  });

export const editGroupNotice = (scope: ScreenScope, group: GroupProfile) =>
  editWhole(scope, group, 'notification', {
    title: '群公告',
    hint: '所有成员进群都会看到；清空后发布即清除公告',
    maxLength: 10_000,
    draftKey: `group_notice_${group.groupId}`,
    saveLabel: '发布',
    onSave: (text) => setGroupNotice(group, text),
    done: (text) => (text ? '群公告已发布' : '群公告已清除'),
  });

/** Saving replaces the whole text, so the editor never opens with a part of it. */
function editWhole(
  scope: ScreenScope,
  group: GroupProfile,
  name: 'notification' | 'introduction',
  edit: Omit<TextEdit, 'initialText' | 'load'>,
): Promise<boolean> {
  const load = async () => loadWholeText(group.groupId, name, (await loadGroupProfile(group.groupId))[name]);
  return openTextEditPage(async () => {
    const initialText = await scope.act('wholeText', () => scope.whileHere(load()));
    return initialText === undefined ? undefined : { ...edit, initialText, load };
  });
}
