import type { CSSProperties } from 'react';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import GroupIcon from '~icons/ic/round-groups';
import { groupRoles } from './group_service/group_rights';

interface GroupAvatarProps {
  /** The group's id in the chat. */
  id: string;
  url: string | undefined;
  size: number;
}

/** The avatar of a group: a rounded square, while avatars of people are round. */
export const GroupAvatar = ({ id, url, size }: GroupAvatarProps) => (
  <InitialAvatar id={id} name="" url={url?.trim()} size={size} icon={GroupIcon} radius={size * 0.28} />
);

const ranks: Record<number, { name: string; color: string }> = {
  [groupRoles.owner]: { name: '群主', color: '#f59e0b' },
  [groupRoles.admin]: { name: '管理员', color: '#06b6d4' },
};

interface GroupRoleBadgeProps {
  /** Ordinary members have no badge. */
  role: number;
  compact?: boolean;
}

export function GroupRoleBadge({ role, compact }: GroupRoleBadgeProps) {
  const rank = ranks[role];
  if (!rank) return null;
  return (
    <span
      style={{ '--tone': rank.color } as CSSProperties}
      className={`shrink-0 rounded-full bg-(--tone)/14 leading-[1.2] font-extrabold whitespace-nowrap text-tone inset-ring-[0.6px] inset-ring-(--tone)/32 ${
        compact ? 'px-5 py-1 text-[0.5625rem]' : 'px-7 py-2 text-10'
      }`}
    >
      {rank.name}
    </span>
  );
}
