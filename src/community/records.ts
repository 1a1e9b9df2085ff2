import { readObjects, readTexts } from '@/core/values/list_readers';
import { exactTextOf, type JsonObject, readInt, textOf, textOr, textsIn } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';

/** A post of the community ("动态"). */
export interface Moment {
  id: string;
  userId: string;
  userName: string;
  /** The public "ID". Reports use it. */
  userPublicId: string;
  userAvatarUrl: string;
  isFromProvider: boolean;
  /** The backend's codes. */
  serviceTypes: string[];
  content: string;
  gameId: string;
  isVideo: boolean;
  /** The number of pictures. `media` may hold only the first ones. */
  mediaCount: number;
  media: MomentMedia[];
  locationName: string;
  createTime: Date | undefined;
  isLiked: boolean;
  likeCount: number;
  /** Missing in some answers. */
  isFavourite?: boolean;
  /** Replies included. */
  commentCount: number;
  rootCommentCount: number;
  /** The first comments. Empty in lists. */
  comments: MomentComment[];
  /** "精选", recommended by the platform. Also shown in youth mode. */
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
  /** The answered comment. "" for a top comment. */
  replyCommentId: string;
  replyUserId: string;
  replyName: string;
  /** The top comment of the thread, which may be this one. */
  rootId: string;
  /** The number of replies to a top comment, including those that are not loaded. */
  replyCount: number;
  content: string;
  createTime: Date | undefined;
  likeCount: number;
  isLiked: boolean;
}

/** A like or comment on one of the user's moments. */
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

/** A followed user with unread moments. */
export interface UnreadAuthor {
  userId: string;
  name: string;
  avatarUrl: string;
}

/** An action that the user may not do in the community. */
export interface CommunityRestriction {
  code: string;
  label: string;
  reason: string;
  /** Undefined for a permanent restriction. */
  expireTime: Date | undefined;
}

const VIDEO = '2';

/** The backend's code for text, pictures or a video. */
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

/** Applies the user's changes to the backend's record. */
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
    ...textsIn(
      json,
      'userId',
      'publicUserId',
      'avatarUrl',
      'replyCommentId',
      'replyUserId',
      'replyName',
      'content',
    ),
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
