import type { MomentComment } from '@/community/records';

/** A top comment with its loaded replies. */
export interface CommentThread {
  root: MomentComment;
  /** Oldest first. */
  replies: MomentComment[];
}

export const isReply = ({ replyCommentId }: MomentComment) => replyCommentId !== '';

/** Adds the rows that are not in the list yet. */
export function withComments(list: readonly MomentComment[], rows: readonly MomentComment[]) {
  const known = new Set(list.map(({ id }) => id));
  return [...list, ...rows.filter(({ id }) => !known.has(id) && known.add(id))];
}

const timeOf = ({ createTime }: MomentComment) => createTime?.getTime() ?? 0;

/** The first reply whose top comment is not loaded takes its place. Later ones are listed below it. */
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

/** Removes a comment with all replies to it, and the replies to those. */
export function withoutComment(comments: readonly MomentComment[], removed: MomentComment): MomentComment[] {
  const gone = new Set([removed.id]);
  let size = 0;
  while (size !== gone.size) {
    size = gone.size;
    for (const { id, replyCommentId } of comments) if (gone.has(replyCommentId)) gone.add(id);
  }
  return comments.filter(({ id }) => !gone.has(id));
}

/** How many comments the backend deletes with this one. A top comment may have replies that are not loaded. */
export const sizeOfRemoval = (comments: readonly MomentComment[], removed: MomentComment): number =>
  isReply(removed) ? comments.length - withoutComment(comments, removed).length : 1 + removed.replyCount;
