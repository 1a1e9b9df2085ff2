import { accountCopy } from '@/core/storage/device_copy';
import { readObjects } from '@/core/values/list_readers';
import { isJsonObject, textsIn } from '@/core/values/readers';
import type { MentionTarget } from '../mentions/mention_target';

type Kept = Readonly<Record<string, readonly MentionTarget[]>>;

const copy = accountCopy<Kept>('im_draft_mentions', (stored) =>
  isJsonObject(stored)
    ? Object.fromEntries(Object.entries(stored).map(([id, list]) => [id, readMentions(list)]))
    : undefined,
);

const readMentions = (list: unknown): MentionTarget[] =>
  readObjects(list, (json) => textsIn(json, 'userId', 'displayName'));

/** The mentions in the draft of a conversation. The text only contains their names. */
export const draftMentions = {
  of: (conversationId: string): readonly MentionTarget[] => copy.read()?.[conversationId] ?? [],

  keep(conversationId: string, mentions: readonly MentionTarget[]) {
    const { [conversationId]: before = [], ...others } = copy.read() ?? {};
    if (before.length || mentions.length)
      copy.keep(mentions.length ? { ...others, [conversationId]: mentions } : others);
  },
};

const MOST_SENT = 60;
const sent = accountCopy<readonly MentionTarget[]>('im_sent_mentions', readMentions);

/** Recent mentions with their names, for editing recalled messages, which only contain ids. */
export const sentMentions = {
  of: (userIds: readonly string[]): readonly MentionTarget[] =>
    (sent.read() ?? []).filter(({ userId }) => userIds.includes(userId)),

  note(mentions: readonly MentionTarget[]) {
    if (!mentions.length) return;
    const ids = mentions.map(({ userId }) => userId);
    const others = (sent.read() ?? []).filter(({ userId }) => !ids.includes(userId));
    sent.keep([...mentions, ...others].slice(0, MOST_SENT));
  },
};
