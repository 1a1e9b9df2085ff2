import type { GroupProfile } from '@/chat_service/groups/group_reads';
import { backendNow } from '@/core/values/backend_time';

export const groupRoles = { owner: 400, admin: 300, member: 200 } as const;

/** The values of the join settings: nobody, with approval, or everyone. */
export const admission = { closed: 0, approval: 1, free: 2 } as const;

type Standing = Pick<GroupProfile, 'role'>;

export const isOwner = ({ role }: Standing) => role === groupRoles.owner;

/** The owner or an admin. */
export const leadsGroup = ({ role }: Standing) => role === groupRoles.owner || role === groupRoles.admin;

/** Order groups have no owner, roles or mutes. */
export const isOrderGroup = ({ groupType }: Pick<GroupProfile, 'groupType'>) => groupType === 'Work';

/** Whether the first member may remove or mute the second. */
export const canManageMember = (me: Standing, member: Standing): boolean =>
  !isOwner(member) && (isOwner(me) || (leadsGroup(me) && !leadsGroup(member)));

export const canInvite = (group: Pick<GroupProfile, 'groupType' | 'role' | 'approveOption'>): boolean =>
  group.groupType !== 'AVChatRoom' && (leadsGroup(group) || group.approveOption !== admission.closed);

/** Owner first, then the admins; the others stay in their order. */
export const byRank = <Member extends Standing>(members: readonly Member[]): Member[] =>
  members.toSorted((one, other) => rankOf(other) - rankOf(one));

const rankOf = (member: Standing) => (leadsGroup(member) ? member.role : 0);

/** The remaining time of a mute; below 1 if the member may write. */
export const secondsMuted = (muteUntil: number) => muteUntil - Math.floor(backendNow() / 1000);
