import { atEveryone } from '@/platform/chat_sdk/records';

/** Somebody who is meant by name, as he stands in the text behind an "@". */
export interface MentionTarget {
  userId: string;
  displayName: string;
}

/** Means all members of a group. */
export const EVERYBODY: MentionTarget = {
  userId: atEveryone,
  displayName: '所有人',
};
