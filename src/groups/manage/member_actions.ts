import type { GroupMember, GroupSelfInfo } from '@/chat_service/groups/group_reads';
import { openUserCard } from '@/people/person_pages';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { type OptionSheetItem, showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import type { ScreenScope } from '@/ui_kit/screen_model';
import AdminIcon from '~icons/ic/outline-admin-panel-settings';
import MuteIcon from '~icons/ic/outline-mic-off';
import PersonIcon from '~icons/ic/outline-person';
import RemoveIcon from '~icons/ic/outline-person-remove';
import UnmuteIcon from '~icons/ic/outline-record-voice-over';
import HandOverIcon from '~icons/ic/outline-swap-horiz';
import { isMuted, memberName } from '../group_members';
import { transferGroupOwner } from '../group_service/group_changes';
import { isOrderGroup, isOwner, leadsGroup } from '../group_service/group_rights';
import {
  ENDLESS_MUTE,
  kickGroupMember,
  muteGroupMember,
  setGroupMemberRole,
} from '../group_service/member_changes';

type MemberAction = 'profile' | 'unmute' | 'mute' | 'role' | 'handOver' | 'remove';

/** Shows the actions for a member that the user's role allows, and runs the chosen one. */
export async function manageMember(scope: ScreenScope, group: GroupSelfInfo, member: GroupMember) {
  const { groupId } = group;
  const { userId } = member;
  const name = memberName(member);
  const change = (action: () => Promise<unknown>, done: string) => scope.change('member', action, done);

  switch (await showOptionSheet({ title: name, options: actionsFor(group, member) })) {
    case 'profile':
      return openUserCard(userId);
    case 'unmute':
      return change(() => muteGroupMember(groupId, userId, 0), '已解除禁言');
    case 'mute': {
      const seconds = await showOptionSheet({ title: `禁言 ${name}`, options: muteTimes });
      return seconds && change(() => muteGroupMember(groupId, userId, seconds), '已禁言');
    }
    case 'role':
      return change(() => setGroupMemberRole(groupId, userId, !leadsGroup(member)), '角色已更新');
    case 'handOver':
      if (!(await askToHandOver(name))) return;
      return change(() => transferGroupOwner(group, userId), '群主已转让');
    case 'remove':
      if (!(await askToRemove(name))) return;
      return change(() => kickGroupMember(groupId, userId), '成员已移除');
  }
}

function actionsFor(group: GroupSelfInfo, member: GroupMember): OptionSheetItem<MemberAction>[] {
  const hasRanks = !isOrderGroup(group);
  const options: (OptionSheetItem<MemberAction> | false)[] = [
    { value: 'profile', title: '查看资料', icon: PersonIcon },
    hasRanks && isMuted(member) && { value: 'unmute', title: '解除禁言', icon: UnmuteIcon },
    hasRanks && { value: 'mute', title: isMuted(member) ? '修改禁言时长' : '禁言', icon: MuteIcon },
    hasRanks &&
      isOwner(group) && {
        value: 'role',
        title: leadsGroup(member) ? '取消管理员' : '设为管理员',
        icon: AdminIcon,
      },
    isOwner(group) && { value: 'handOver', title: '转让群主', icon: HandOverIcon },
    { value: 'remove', title: '移出群聊', icon: RemoveIcon, destructive: true },
  ];
  return options.filter((option) => option !== false);
}

const muteTimes: OptionSheetItem<number>[] = [
  { value: 1800, title: '30 分钟' },
  { value: 3600, title: '1 小时' },
  { value: 43_200, title: '12 小时' },
  { value: 86_400, title: '1 天' },
  { value: 604_800, title: '7 天' },
  { value: ENDLESS_MUTE, title: '永久' },
];

const askToHandOver = (name: string) =>
  showConfirmDialog({
    title: '转让群主',
    message: `转让给「${name}」后，你将成为普通成员，无法撤回。`,
    confirmLabel: '转让',
    danger: true,
  });

const askToRemove = (name: string) =>
  showConfirmDialog({
    title: '移出群聊',
    message: `确定把「${name}」移出本群？`,
    confirmLabel: '移出',
    danger: true,
  });
