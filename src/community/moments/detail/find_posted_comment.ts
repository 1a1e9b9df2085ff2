import type { MomentComment } from '@/community/records';
import { isJustSent } from '@/community/send_once';
import { isCurrentUser } from '@/core/session/current_user';
import { COMMENT_PAGE_SIZE, fetchCommentPage, fetchReplyPage } from '../../community_api';

interface SentComment {
  momentId: string;
  content: string;
  target: MomentComment | undefined;
  /** What stood there when it was sent. */
  before: readonly MomentComment[];
}

/** The user's own comment with these words. As the newest it stands on the last page, or on the first. */
export async function findPostedComment({
  momentId,
  content,
  target,
  before,
}: SentComment): Promise<MomentComment | undefined> {
  const fetchPage = (pageNum: number) =>
    target ? fetchReplyPage(target.rootId, pageNum) : fetchCommentPage(momentId, pageNum);
  const isIt = (comment: MomentComment) =>
    comment.content === content &&
    comment.replyCommentId === (target?.id ?? '') &&
    !before.some(({ id }) => id === comment.id) &&
    isCurrentUser({ id: comment.userId, username: comment.publicUserId }) &&
    isJustSent(comment.createTime);

  const { rows, total } = await fetchPage(1);
  const found = rows.find(isIt);
  const lastPage = Math.ceil(total / COMMENT_PAGE_SIZE);
  return found || lastPage < 2 ? found : (await fetchPage(lastPage)).rows.find(isIt);
}
