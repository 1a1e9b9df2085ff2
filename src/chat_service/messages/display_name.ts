import { textOf } from '@/core/values/readers';
import type { GroupTipMember } from '@/platform/chat_sdk/records';

export const UNNAMED_MEMBER = '群成员';

/** A group member's name as shown to the user. */
export const memberName = ({ nameCard, friendRemark, nickname, userId }: GroupTipMember) =>
  pickDisplayName([nameCard, friendRemark, nickname], UNNAMED_MEMBER, [userId]);

/** The first name that is neither empty nor just an id. */
export function pickDisplayName(candidates: readonly string[], fallback: string, ids: readonly string[]) {
  const known = new Set(['', ...ids.map((id) => id.trim())]);
  return candidates.map(textOf).find((name) => !known.has(name)) ?? fallback;
}
