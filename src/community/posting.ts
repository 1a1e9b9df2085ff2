import { AlreadySubmitted, callApi, isFromRequest, requireJsonObject, sendOnce } from '@/core/network';
import { isCurrentUser } from '@/core/session/current_user';
import { accountCopy } from '@/core/storage/device_copy';
import { readTexts } from '@/core/values/list_readers';
import { textOf } from '@/core/values/readers';
import {
  COMMENT_PAGE_SIZE,
  fetchCommentPage,
  fetchReplyPage,
  fetchUserMoments,
  lastOwnChange,
  momentChanges,
  momentPath,
} from './community_api';
import { type MomentComment, mediaKindOf, readMomentComment } from './records';

/* Posts and comments. The backend accepts duplicates, so a lost answer is resolved by looking for the record. */

/** Uploaded files. Only a video has a cover. */
export interface PublishedMedia {
  /** Stays the same if the file is uploaded again. */
  id: string;
  ossId: string;
  coverOssId?: string;
}

interface MomentDraft {
  content: string;
  gameId: string;
  media: readonly PublishedMedia[];
  isVideo: boolean;
}

/** The backend's type, such as "TEXT_IMAGE". */
function momentsTypeOf({ content, media, isVideo }: MomentDraft): string {
  if (!media.length) return 'TEXT';
  return `${content ? 'TEXT_' : ''}${isVideo ? 'VIDEO' : 'IMAGE'}`;
}

const postMoment = (draft: MomentDraft): Promise<string> => {
  const { content, gameId, media } = draft;
  return callApi('POST', '/app/community', '发布动态', {
    ifLost: 'fail',
    body: {
      momentsType: momentsTypeOf(draft),
      content,
      gameId,
      mediaKind: mediaKindOf(draft),
      media: media.length ? media.map(({ ossId, coverOssId }) => ({ ossId, coverOssId })) : undefined,
    },
    read: textOf,
  });
};

/** The ids of the latest published moments. None of them can be the result of a lost request. */
const published = accountCopy('community_published_v1', readTexts);

/** Returns the id of the new moment. */
export async function publishMoment(draft: MomentDraft): Promise<string> {
  const { content, gameId, media } = draft;
  const sent = sendOnce({
    kind: 'moment',
    content: { content, gameId, media: media.map((item) => item.id) },
    clue: { content, gameId, mediaCount: media.length },
    takesNoId: true,
    send: () => postMoment(draft),
    async find(earlier) {
      const { clue } = earlier;
      const { rows } = await fetchUserMoments('', 1);
      const known = published.read() ?? [];
      return rows.find(
        (moment) =>
          !known.includes(moment.id) &&
          moment.content === clue.content &&
          moment.gameId === clue.gameId &&
          moment.media.length === clue.mediaCount &&
          isFromRequest(earlier, moment.createTime),
      )?.id;
    },
  });
  const tell = () => {
    lastOwnChange.keep(Date.now());
    momentChanges.notify();
  };
  // `AlreadySubmitted` means that an earlier moment is in the feed, so the feed changes as well.
  await sent.then(tell, (error) => error instanceof AlreadySubmitted && tell());
  const id = await sent;
  published.keep([id, ...(published.read() ?? [])].slice(0, 20));
  return id;
}

/** The fields of a comment that a reply needs. */
export type AnsweredComment = Pick<MomentComment, 'id' | 'rootId' | 'userId' | 'name'>;

interface NewComment {
  momentId: string;
  content: string;
  /** Undefined for a top comment. */
  target: AnsweredComment | undefined;
  /** The loaded comments. None of them can be the new one. */
  known: readonly MomentComment[];
}

export const postComment = ({ momentId, content, target, known }: NewComment): Promise<MomentComment> =>
  sendOnce({
    kind: `comment ${momentId}`,
    content: { content, targetId: target?.id },
    clue: {
      content,
      targetId: target?.id ?? '',
      rootId: target?.rootId,
      known: known.filter((comment) => comment.content === content).map(({ id }) => id),
    },
    takesNoId: true,
    send: () =>
      callApi('POST', momentPath(momentId, '/comment'), '评论', {
        ifLost: 'fail',
        body: {
          content,
          replyUserId: target?.userId || undefined,
          replyCommentId: target?.id || undefined,
        },
        read: (data) => readMomentComment(requireJsonObject(data, '评论返回格式异常')),
      }),
    async find(earlier) {
      const { rootId, targetId, ...clue } = earlier.clue;
      const fetchPage = (pageNum: number) =>
        rootId ? fetchReplyPage(rootId, pageNum) : fetchCommentPage(momentId, pageNum);
      const isIt = (comment: MomentComment) =>
        comment.content === clue.content &&
        comment.replyCommentId === targetId &&
        !clue.known.includes(comment.id) &&
        isCurrentUser({ id: comment.userId, username: comment.publicUserId }) &&
        isFromRequest(earlier, comment.createTime);
      // The newest comment is on the last page, or on the first.
      const { rows, total } = await fetchPage(1);
      const found = rows.find(isIt);
      const lastPage = Math.ceil(total / COMMENT_PAGE_SIZE);
      return found || lastPage < 2 ? found : (await fetchPage(lastPage)).rows.find(isIt);
    },
  });
