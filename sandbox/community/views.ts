/*
 * Turns moments and comments into the flat rows that the app receives, as seen by one viewer.
 * Likes and favourites are looked up for that viewer, so a row must not be reused for somebody
 * else. Threads become one flat list in which each root comes before its replies, and every entry
 * passes through the same comment conversion.
 */
import type { Account } from '../accounts';
import { vipLevelOf } from '../member/memberships';
import { providerOf, serviceTypesOf } from '../providers/providers';
import { timeText, type World } from '../world';
import { type Comment, repliesTo, rootOf, rootsOf } from './comments';
import type { Moment } from './moments';

/**
 * Further replies are left out of the thread list, but the root's `replyCount` still counts them:
 * with five replies, two follow the root and the count says 5.
 */
const KNOWN_REPLIES = 2;

export function momentRow(world: World, viewer: Account, moment: Moment) {
  const { id, author, content, gameId, media, createdAt, featured, likes, favouriteOf, comments } = moment;
  const provider = providerOf(world, author);
  // One video among several pictures makes the whole moment a video, with `mediaKind` "2", while
  // each entry in `media` keeps its own kind.
  const hasVideo = media.some(({ isVideo }) => isVideo);
  return {
    id,
    userId: author.id,
    userName: author.nickname,
    userPublicId: author.username,
    userAvatarUrl: author.avatar,
    authorIsProvider: !!provider,
    authorServiceTypes: provider ? serviceTypesOf(provider) : [],
    show_vip: vipLevelOf(world, author) > 0,
    momentsType: momentsType(content, media.length > 0, hasVideo),
    content,
    gameId,
    mediaKind: hasVideo ? '2' : media.length ? '1' : '0',
    mediaCount: media.length,
    createTime: timeText(createdAt),
    likeStatus: likes.isFrom(viewer),
    likeCount: likes.count,
    favorited: favouriteOf.has(viewer.id),
    media: media.map(({ isVideo, ...rest }) => ({ ...rest, mediaKind: isVideo ? '2' : '1' })),
    commentCount: comments.length,
    rootCommentCount: rootsOf(moment).length,
    youthVisible: featured ? 1 : 0,
  };
}

function momentsType(content: string, hasMedia: boolean, hasVideo: boolean): string {
  // Without media the type is TEXT even if the content is empty. Otherwise content and a video
  // give TEXT_VIDEO, and a picture alone gives IMAGE.
  if (!hasMedia) return 'TEXT';
  return `${content ? 'TEXT_' : ''}${hasVideo ? 'VIDEO' : 'IMAGE'}`;
}

/**
 * A comment with a target names its author as the one replied to and reports 0 replies, because
 * replies are counted at roots.
 */
export function commentRow(viewer: Account, moment: Moment, comment: Comment) {
  const { id, author, target, content, createdAt, likes } = comment;
  return {
    id,
    userId: author.id,
    name: author.nickname,
    publicUserId: author.username,
    avatarUrl: author.avatar,
    replyUserId: target?.author.id,
    replyName: target?.author.nickname,
    replyCommentId: target?.id,
    content,
    createTime: timeText(createdAt),
    likeCount: likes.count,
    likeStatus: likes.isFrom(viewer),
    rootId: rootOf(comment).id,
    replyCount: target ? 0 : repliesTo(moment, comment).length,
  };
}

/** Returns top-level comments, each followed by its first replies. */
export const threadRows = (viewer: Account, moment: Moment, roots: readonly Comment[]) =>
  roots
    .flatMap((root) => [root, ...repliesTo(moment, root).slice(0, KNOWN_REPLIES)])
    .map((comment) => commentRow(viewer, moment, comment));
