import type { Draft } from '@/ui_kit/inputs/emoji_editor';
import type { MentionTarget } from './mention_target';

/*
 * A mention is "@", the name and a space in the text, plus an entry with the user id. These pure functions keep both in
 * sync.
 */

interface MentionedDraft {
  draft: Draft;
  mentions: readonly MentionTarget[];
}

const AT = /[@＠]/;

const caretAt = (text: string, place: number): Draft => ({ text, start: place, end: place });

/** The position of a newly typed "@", if that is the only change. */
export function typedAt(before: string, { text, start, end }: Draft): number | undefined {
  const place = start - 1;
  const isOneMore = start === end && text.length === before.length + 1;
  if (!isOneMore || place < 0 || !AT.test(text[place]!)) return undefined;
  return text.slice(0, place) + text.slice(start) === before ? place : undefined;
}

/** Inserts a mention at the caret, or in place of the typed "@". */
export function insertMention(
  { draft: { text, start, end }, mentions }: MentionedDraft,
  { userId, displayName }: MentionTarget,
  atIndex?: number,
): MentionedDraft {
  const isTaken = mentions.some((mention) => mention.displayName === displayName);
  const name = isTaken ? `${displayName}(${userId.slice(-4)})` : displayName;
  const replacesAt = atIndex !== undefined && AT.test(text[atIndex] ?? '');
  const before = text.slice(0, replacesAt ? atIndex : start);
  const after = text.slice(replacesAt ? Math.max(end, atIndex + 1) : end);
  const token = `${/\S$/.test(before) ? ' ' : ''}@${name} `;
  return {
    draft: caretAt(before + token + after, before.length + token.length),
    mentions: [...mentions, { userId, displayName: name }],
  };
}

/** Removes a whole mention when one of its characters is deleted. Undefined if there was none. */
export function removeMentionAtDeletion(
  before: string,
  { text, start, end }: Draft,
  mentions: readonly MentionTarget[],
): MentionedDraft | undefined {
  const isOneLess = start === end && text.length === before.length - 1;
  if (!isOneLess || before.slice(0, start) + before.slice(start + 1) !== text) return undefined;
  for (const mention of mentions) {
    const token = `@${mention.displayName} `;
    const from = before.lastIndexOf(token, start);
    if (from < 0 || start >= from + token.length) continue;
    const rest = before.slice(0, from) + before.slice(from + token.length);
    return {
      draft: caretAt(rest, from),
      mentions: mentions.filter((other) => other !== mention || rest.includes(token)),
    };
  }
  return undefined;
}

/** Drops mentions that are no longer in the text. Checks longer names first, which may start with a shorter one. */
export function pruneMentions(text: string, mentions: readonly MentionTarget[]): readonly MentionTarget[] {
  let rest = text;
  const named = new Set<MentionTarget>();
  for (const mention of mentions.toSorted(
    (one, other) => other.displayName.length - one.displayName.length,
  )) {
    const token = `@${mention.displayName}`;
    if (rest.includes(token)) named.add(mention);
    rest = rest.replaceAll(token, '\n');
  }
  return mentions.filter((mention) => named.has(mention));
}
