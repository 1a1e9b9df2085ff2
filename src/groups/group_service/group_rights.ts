import type { GroupProfile } from '@/chat_service/groups/group_reads';
import { backendNow } from '@/core/values/backend_time';

export const groupRoles = { owner: 400, admin: 300, member: 200 } as const;

/** Of a group's settings: 0 nobody comes in that way, 1 who is approved, 2 everybody. */
export const admission = { closed: 0, approval: 1, free: 2 } as const;

type Standing = Pick<GroupProfile, 'role'>;

export const isOwner = ({ role }: Standing) => role === groupRoles.owner;

/** The owner and those who help him. */
export const leadsGroup = ({ role }: Standing) => role === groupRoles.owner || role === groupRoles.admin;

/** The groups of orders have no owner, and their members no ranks and no mutes. */
export const isOrderGroup = ({ groupType }: Pick<GroupProfile, 'groupType'>) => groupType === 'Work';

/** Whether somebody with the first standing may remove or mute somebody with the second. */
export const canManageMember = (me: Standing, member: Standing): boolean =>
  !isOwner(member) && (isOwner(me) || (leadsGroup(me) && !leadsGroup(member)));

export const canInvite = (group: Pick<GroupProfile, 'groupType' | 'role' | 'approveOption'>): boolean =>
  group.groupType !== 'AVChatRoom' && (leadsGroup(group) || group.approveOption !== admission.closed);

/** Owner first, then the admins; the others stay in their order. */
export const byRank = <Member extends Standing>(members: readonly Member[]): Member[] =>
  members.toSorted((one, other) => rankOf(other) - rankOf(one));

const rankOf = (member: Standing) => (leadsGroup(member) ? member.role : 0);

/** How long somebody still may not write; less than 1 for who may. */
export const secondsMuted = (muteUntil: number) => muteUntil - Math.floor(backendNow() / 1000);
