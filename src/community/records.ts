import { readObjects, readTexts } from '@/core/values/list_readers';
import { exactTextOf, type JsonObject, readInt, textOf, textOr, textsIn } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';

/** A post of the community ("动态"). */
export interface Moment {
  id: string;
  userId: string;
  userName: string;
  /** The "ID" that people see; who is reported is named by it. */
  userPublicId: string;
  userAvatarUrl: string;
  isFromProvider: boolean;
  /** In the backend's words. */
  serviceTypes: string[];
  content: string;
  gameId: string;
  isVideo: boolean;
  /** How many pictures it has; `media` may hold only the first ones. */
  mediaCount: number;
  media: MomentMedia[];
  locationName: string;
  createTime: Date | undefined;
  isLiked: boolean;
  likeCount: number;
  /** Not every answer tells. */
  isFavourite?: boolean;
  /** Replies included. */
  commentCount: number;
  rootCommentCount: number;
  /** The first comments; only the moment's own page gets them. */
  comments: MomentComment[];
  /** "精选": the platform recommends it, which also lets children see it. */
  isFeatured: boolean;
}

export interface MomentMedia {
  url: string;
  coverUrl: string;
  isVideo: boolean;
}

export interface MomentComment {
  id: string;
  userId: string;
  name: string;
  publicUserId: string;
  avatarUrl: string;
  /** The comment that it answers and whose that is; a top comment answers none. */
  replyCommentId: string;
  replyName: string;
  /** The top comment under which it stands, which may be itself. */
  rootId: string;
  /** How many replies the backend has under a top comment. */
  replyCount: number;
  content: string;
  createTime: Date | undefined;
  likeCount: number;
  isLiked: boolean;
}

/** Somebody liked a moment of the user or commented on it. */
export interface InteractionNotice {
  id: string;
  fromName: string;
  fromAvatarUrl: string;
  momentId: string;
  isLike: boolean;
  commentContent: string;
  isRead: boolean;
  createTime: Date | undefined;
}

/** Somebody whom the user follows and whose latest moments he has not seen. */
export interface UnreadAuthor {
  userId: string;
  name: string;
  avatarUrl: string;
}

/** Something that the user may not do in the community. */
export interface CommunityRestriction {
  code: string;
  label: string;
  reason: string;
  /** None for one that never ends. */
  expireTime: Date | undefined;
}

const VIDEO = '2';

/** The backend's word for what a moment shows. */
export const mediaKindOf = ({ media, isVideo }: { media: readonly unknown[]; isVideo: boolean }): string => {
  if (!media.length) return '0';
  return isVideo ? VIDEO : '1';
};
const nameOf = (value: unknown) => textOr(value, '用户');

export const readMoment = (json: JsonObject): Moment => ({
  ...textsIn(json, 'id', 'userId', 'userPublicId', 'userAvatarUrl', 'content', 'gameId', 'locationName'),
  userName: nameOf(json.userName),
  isFromProvider: json.authorIsProvider === true,
  serviceTypes: readTexts(json.authorServiceTypes),
  isVideo: textOf(json.mediaKind) === VIDEO,
  mediaCount: readInt(json.mediaCount, 0),
  media: readObjects(json.media, readMomentMedia),
  createTime: readServerTime(json.createTime),
  isLiked: json.likeStatus === true,
  likeCount: readInt(json.likeCount ?? readObjects(json.likes, textOf).length, 0),
  ...(typeof json.favorited === 'boolean' && { isFavourite: json.favorited }),
  commentCount: readInt(json.commentCount, 0),
  rootCommentCount: readInt(json.rootCommentCount, 0),
  comments: readObjects(json.comments, readMomentComment),
  isFeatured: ['1', 'true'].includes(textOf(json.youthVisible).toLowerCase()),
});

/** The backend's record with what the user has changed since. */
export const withChanges = (
  json: JsonObject,
  { isLiked, likeCount, isFavourite, commentCount }: Partial<Moment>,
): JsonObject => ({
  ...json,
  likeStatus: isLiked ?? json.likeStatus,
  likeCount: likeCount ?? json.likeCount,
  favorited: isFavourite ?? json.favorited,
  commentCount: commentCount ?? json.commentCount,
});

const readMomentMedia = (json: JsonObject): MomentMedia => ({
  url: textOf(json.url ?? json.mediaUrl),
  coverUrl: textOf(json.coverUrl),
  isVideo: textOf(json.mediaKind) === VIDEO,
});

export function readMomentComment(json: JsonObject): MomentComment {
  const id = textOf(json.id);
  return {
    id,
    ...textsIn(json, 'userId', 'publicUserId', 'avatarUrl', 'replyCommentId', 'replyName', 'content'),
    name: nameOf(json.name),
    rootId: textOr(json.rootId, id),
    replyCount: readInt(json.replyCount, 0),
    createTime: readServerTime(json.createTime),
    likeCount: readInt(json.likeCount, 0),
    isLiked: json.likeStatus === true,
  };
}

export const readInteractionNotice = (json: JsonObject): InteractionNotice => ({
  id: exactTextOf(json.id),
  fromName: exactTextOf(json.fromName ?? '用户'),
  fromAvatarUrl: exactTextOf(json.fromAvatarUrl),
  momentId: exactTextOf(json.momentsId),
  isLike: json.noticeType === 'LIKE',
  commentContent: exactTextOf(json.commentContent),
  isRead: exactTextOf(json.readFlag) === '1',
  createTime: readServerTime(json.createTime),
});

export const readUnreadAuthor = (json: JsonObject): UnreadAuthor =>
  textsIn(json, 'userId', 'name', 'avatarUrl');

export const readRestriction = (json: JsonObject): CommunityRestriction => ({
  ...textsIn(json, 'code', 'label', 'reason'),
  expireTime: readServerTime(json.expireTime),
});
