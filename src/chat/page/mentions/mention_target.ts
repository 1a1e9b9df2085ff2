import { atEveryone } from '@/platform/chat_sdk/records';

/** A mentioned user, with the name that follows the "@". */
export interface MentionTarget {
  userId: string;
  displayName: string;
}

/** Mentions all members of a group. */
export const EVERYBODY: MentionTarget = {
  userId: atEveryone,
  displayName: '所有人',
};
