import type { Account } from '../accounts';
import { customContent, platformSenders, post } from '../chat/posts';
import { type World, worldPart } from '../world';
import { type Notice, type NoticeText, newNotice } from './notice';

/** Newest first. */
export const noticesIn = worldPart((): { rows: Notice[] } => ({ rows: [] }));

/** Adds a notice to the user's list and sends it through the chat. */
export function sendNotice(world: World, account: Account, text: NoticeText): Notice {
  const notice = newNotice(world, account, text);
  noticesIn(world).rows.unshift(notice);
  const { id, account: _, read, createdAt, ...fields } = notice;
  post(world, {
    from: platformSenders.notices,
    userId: account.imUserId,
    content: customContent({ schema: 'orvendi.biz.notice.v1', noticeId: id, ...fields }, notice.title),
    excludedFromUnread: true,
  });
  return notice;
}

/** Marks the notices about this order, offer or contract as done, for one user or for all. */
export function endTasks(world: World, bizNo: string, account?: Account) {
  for (const notice of noticesIn(world).rows) {
    if (notice.bizNo === bizNo && (account ?? notice.account) === notice.account)
      notice.actionRequired = false;
  }
}
