import { openGroupChat } from '@/chat_service/open_chat';
import { openDraft } from '@/ui_kit/inputs/form_draft';
import { askShortText } from '@/ui_kit/prompts/text_prompt_sheet';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { isInGroup, joinGroup } from '../group_service/group_admission';
import type { GroupListItem } from '../group_service/group_records';

const openChatOf = ({ imGroupId, groupName, faceUrl }: GroupListItem) =>
  openGroupChat(imGroupId, { name: groupName, avatar: faceUrl });

/** The key for `isBusy`. */
export const JOINING = 'join';

/** Asks to join a group. If no approval is needed, its chat opens at once. */
async function requestJoinGroup(scope: ScreenScope, group: GroupListItem) {
  const draft = openDraft(`join_group_${group.imGroupId}`, { message: '' });
  const message = await askShortText({
    title: '申请加入',
    hint: '验证信息（选填）',
    initialText: draft.values.message,
    maxLength: 50,
    confirmLabel: '发送申请',
  });
  if (message === undefined) return;
  draft.change({ message });
  const done = (isIn: boolean) => (isIn ? '已加入群聊' : '申请已发送，等待群主或管理员审批');
  const join = () => joinGroup(group.imGroupId, message);
  const sent = await scope.act(JOINING, () => draft.send(join, { done }));
  if (sent?.result && scope.isOnTop) void openChatOf(group);
}

/** The label of the button: open the chat, or join. */
export const enterGroupLabel = ({ imGroupId }: GroupListItem) =>
  isInGroup(imGroupId) ? '进入群聊' : '申请加入';

export const enterGroup = (scope: ScreenScope, group: GroupListItem) =>
  isInGroup(group.imGroupId) ? openChatOf(group) : requestJoinGroup(scope, group);
