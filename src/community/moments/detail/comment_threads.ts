import type { MomentComment } from '@/community/records';

/** A comment with what is loaded of the talk below it. */
export interface CommentThread {
  root: MomentComment;
  /** The oldest first. */
  replies: MomentComment[];
}

export const isReply = ({ replyCommentId }: MomentComment) => replyCommentId !== '';

/** The list with those rows that it does not hold yet. */
export function withComments(list: readonly MomentComment[], rows: readonly MomentComment[]) {
  const known = new Set(list.map(({ id }) => id));
  return [...list, ...rows.filter(({ id }) => !known.has(id) && known.add(id))];
}

const timeOf = ({ createTime }: MomentComment) => createTime?.getTime() ?? 0;

/** A reply whose top comment is not loaded stands in for it, and the later ones go below. */
export function threadsOf(comments: readonly MomentComment[]): CommentThread[] {
  const threads = new Map<string, CommentThread>();
  for (const root of comments) {
    if (!isReply(root)) threads.set(root.id, { root, replies: [] });
  }
  for (const comment of comments.filter(isReply)) {
    const thread = threads.get(comment.rootId);
    if (thread) thread.replies.push(comment);
    else threads.set(comment.rootId, { root: comment, replies: [] });
  }
  const sorted = [...threads.values()];
  for (const { replies } of sorted) replies.sort((one, other) => timeOf(one) - timeOf(other));
  return sorted;
}

/** A comment goes with all that answers it, and answers to those. */
export function withoutComment(comments: readonly MomentComment[], removed: MomentComment): MomentComment[] {
  const gone = new Set([removed.id]);
  let size = 0;
  while (size !== gone.size) {
    size = gone.size;
    for (const { id, replyCommentId } of comments) if (gone.has(replyCommentId)) gone.add(id);
  }
  return comments.filter(({ id }) => !gone.has(id));
}

/** How many comments the backend deletes with this one. Of a top comment it may have more than are loaded. */
export const sizeOfRemoval = (comments: readonly MomentComment[], removed: MomentComment): number =>
  isReply(removed) ? comments.length - withoutComment(comments, removed).length : 1 + removed.replyCount;
