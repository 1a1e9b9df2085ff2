import type { GroupSelfInfo } from '@/chat_service/groups/group_reads';
import { formatShortDateTime } from '@/core/values/times';
import { leadsGroup, secondsMuted } from '@/groups/group_service/group_rights';

/** Ten years in seconds. A longer mute is permanent. */
const FOR_GOOD = 315_360_001;

/** Explains why the user is muted, or returns undefined. */
export function muteNotice(self: GroupSelfInfo): string | undefined {
  const { muteUntil, allMuted } = self;
  const seconds = secondsMuted(muteUntil);
  if (seconds >= FOR_GOOD) return '你已被禁言';
  if (seconds > 0) {
    const end = new Date(muteUntil * 1000);
    return `你已被禁言，${formatShortDateTime(end)} 后可发言`;
  }
  return allMuted && !leadsGroup(self) ? '全员禁言中，仅群主和管理员可发言' : undefined;
}
