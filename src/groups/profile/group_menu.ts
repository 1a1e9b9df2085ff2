import type { GroupSelfInfo } from '@/chat_service/groups/group_reads';
import { type OptionSheetItem, showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import EditIcon from '~icons/ic/outline-edit';
import InviteIcon from '~icons/ic/outline-group-add';
import LeaveIcon from '~icons/ic/outline-logout';
import { canInvite, isOwner, leadsGroup } from '../group_service/group_rights';

export type GroupMenuEntry = 'rename' | 'invite' | 'leave';

/** The actions that a member's role and the group's settings allow. */
export function showGroupMenu(group: GroupSelfInfo): Promise<GroupMenuEntry | undefined> {
  const options: OptionSheetItem<GroupMenuEntry>[] = [];
  if (leadsGroup(group)) options.push({ value: 'rename', title: '修改群名称', icon: EditIcon });
  if (canInvite(group)) options.push({ value: 'invite', title: '邀请成员', icon: InviteIcon });
  options.push({
    value: 'leave',
    title: isOwner(group) ? '解散群聊' : '退出群聊',
    icon: LeaveIcon,
    destructive: true,
  });
  return showOptionSheet({ title: group.name, options });
}
