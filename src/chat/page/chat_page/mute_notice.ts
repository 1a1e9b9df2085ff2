import type { GroupSelfInfo } from '@/chat/service/groups/group_reads';
import { formatClockTime, formatDate } from '@/core/values/times';

/** Ten years. Whoever is muted so long is muted for good. */
const FOR_GOOD = 315_360_001;
const ADMIN = 300;

/** Why the user may not write in the group at this moment. */
export function muteNotice({ muteUntil, allMuted, role }: GroupSelfInfo): string | undefined {
  const seconds = secondsMuted(muteUntil);
  if (seconds >= FOR_GOOD) return '你已被禁言';
  if (seconds > 0) {
    const end = new Date(muteUntil * 1000);
    return `你已被禁言，${formatDate(end).slice(5)} ${formatClockTime(end)} 后可发言`;
  }
  return allMuted && role < ADMIN ? '全员禁言中，仅群主和管理员可发言' : undefined;
}

export const secondsMuted = (muteUntil: number) => muteUntil - Math.floor(Date.now() / 1000);
