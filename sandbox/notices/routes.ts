import { accountWith } from '../control';
import { type Call, pageOf, type Routes, refuse } from '../routes';
import { timeText, type World } from '../world';
import type { Notice, NoticeText } from './notice';
import { noticesIn, sendNotice } from './notices';

const maxIds = 100;

export const noticeRoutes: Routes = {
  'GET /app/notice/unreadCounts': (call) => {
    const unread = noticesOf(call).filter(({ read }) => !read);
    return { total: unread.length, actionRequired: unread.filter((notice) => notice.actionRequired).length };
  },

  'GET /app/notice/domainTotals': (call) => {
    const totals = { HR: 0, ORDER: 0, REPORT: 0 };
    for (const { domain } of noticesOf(call)) totals[domain] += 1;
    return totals;
  },

  'GET /app/notice/page': (call) => {
    const domain = call.text('domain');
    const onlyUnread = call.text('readFlag') === '0';
    const rows = noticesOf(call).filter(
      (notice) => (!domain || notice.domain === domain) && !(onlyUnread && notice.read),
    );
    return pageOf(rows.map(noticeRow), call);
  },

  'POST /app/notice/:id/read': (call) => {
    const notice = noticesOf(call).find(({ id }) => id === call.param('id')) ?? refuse('通知不存在或已删除');
    notice.read = true;
  },

  'POST /app/notice/readAll': (call) => {
    for (const notice of noticesOf(call)) notice.read = true;
  },

  'POST /app/notice/deleteBatch': ({ world, me, texts }) => {
    const ids = new Set(texts('ids'));
    if (ids.size > maxIds) refuse('一次最多删除 100 条通知');
    const notices = noticesIn(world);
    notices.rows = notices.rows.filter(({ id, account }) => account !== me || !ids.has(id));
  },
};

export const noticeControls = {
  sendNotice(world: World, { phone, ...text }: { phone: string } & Partial<NoticeText>) {
    sendNotice(world, accountWith(world, phone), { domain: 'ORDER', title: '', content: '', ...text });
  },
};

const noticesOf = ({ world, me }: Call): Notice[] =>
  noticesIn(world).rows.filter(({ account }) => account === me);

const noticeRow = ({ account, targetExtra, createdAt, ...notice }: Notice) => ({
  ...notice,
  targetExtraJson: JSON.stringify(targetExtra),
  createTime: timeText(createdAt),
});
