import { accountCopy } from '@/core/storage/device_copy';
import { isJsonObject, textOf } from '@/core/values/readers';
import type { MentionTarget } from '../mentions/mention_target';

type Kept = Readonly<Record<string, readonly MentionTarget[]>>;

const copy = accountCopy<Kept>('im_draft_mentions', (stored) =>
  isJsonObject(stored)
    ? Object.fromEntries(Object.entries(stored).map(([id, list]) => [id, readMentions(list)]))
    : undefined,
);

const readMentions = (list: unknown): MentionTarget[] =>
  Array.isArray(list)
    ? list
        .filter(isJsonObject)
        .map(({ userId, displayName }) => ({ userId: textOf(userId), displayName: textOf(displayName) }))
    : [];

/** Whom the draft of a conversation means; its text alone says only their names. */
export const draftMentions = {
  of: (conversationId: string): readonly MentionTarget[] => copy.read()?.[conversationId] ?? [],

  keep(conversationId: string, mentions: readonly MentionTarget[]) {
    const { [conversationId]: before = [], ...others } = copy.read() ?? {};
    if (before.length || mentions.length)
      copy.keep(mentions.length ? { ...others, [conversationId]: mentions } : others);
  },
};
