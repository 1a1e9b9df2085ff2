import type { Account } from '../accounts';
import { refuse } from '../routes';
import type { World } from '../world';
import { tellAuthor } from './interactions';
import { communityIn, Likes, type Moment, momentsIn } from './moments';

export interface Comment {
  id: string;
  author: Account;
  content: string;
  createdAt: number;
  likes: Likes;
  /** The comment that this one replies to. */
  target?: Comment;
  /** The top-level comment above a reply. Stored, because a chain of replies can have thousands of steps. */
  root?: Comment;
}

/** Returns the top-level comment of a thread. */
export const rootOf = (comment: Comment): Comment => comment.root ?? comment;

export const rootsOf = ({ comments }: Moment): Comment[] => comments.filter(({ target }) => !target);

export const repliesTo = ({ comments }: Moment, root: Comment): Comment[] =>
  comments.filter((comment) => comment.root === root);

export function addComment(
  world: World,
  moment: Moment,
  { author, content, targetId }: Pick<Comment, 'author' | 'content'> & { targetId?: string },
): Comment {
  const target = targetId
    ? (moment.comments.find(({ id }) => id === targetId) ?? refuse('该评论已被删除'))
    : undefined;
  const comment = {
    id: world.newId(),
    author,
    content,
    target,
    root: target && rootOf(target),
    createdAt: world.now(),
    likes: new Likes(),
  };
  moment.comments.push(comment);
  tellAuthor(world, moment, { from: author, kind: 'COMMENT', comment });
  communityIn(world).onNew?.(moment, comment);
  return comment;
}

export function findComment(world: World, id: string): { moment: Moment; comment: Comment } {
  for (const moment of momentsIn(world)) {
    const comment = moment.comments.find((one) => one.id === id);
    if (comment) return { moment, comment };
  }
  return refuse('评论不存在或已删除');
}

/** Removes a comment and all replies below it, which always come after it. */
export function removeComment(moment: Moment, comment: Comment) {
  const removed = new Set([comment]);
  for (const one of moment.comments) if (one.target && removed.has(one.target)) removed.add(one);
  moment.comments = moment.comments.filter((one) => !removed.has(one));
}
