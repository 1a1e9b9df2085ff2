import { accountWith } from '../control';
import { anyone, type Routes } from '../routes';
import { timeText, type World } from '../world';
import { interactionsIn, type Notice, noticesIn, notify, popupIn } from './seeds';

export const noticeRoutes: Routes = {
  'GET /app/notice/unreadCounts': ({ world, me }) => {
    const unread = noticesIn(world).rows.filter(({ accountId, read }) => accountId === me.id && !read);
    return { total: unread.length, actionRequired: unread.filter((notice) => notice.actionRequired).length };
  },

  'GET /app/community/notice/unreadCounts': ({ world, me }) => {
    const counts: Record<string, number> = {};
    for (const { accountId, kind, read } of interactionsIn(world).rows) {
      if (accountId === me.id && !read) counts[kind] = (counts[kind] ?? 0) + 1;
    }
    return { counts, unreadMomentsUserCount: 0, newFeedPostCount: 0 };
  },

  'GET /app/announcement/popup': anyone(({ world }) => popupIn(world).announcement),
};

export const noticeControls = {
  sendNotice(world: World, { phone, ...notice }: { phone: string } & Partial<Notice>) {
    notify(world, accountWith(world, phone).id, notice);
  },

  announce(world: World, { title, contentHtml }: { title: string; contentHtml: string }) {
    popupIn(world).announcement = {
      id: world.newId(),
      title,
      contentHtml,
      publishTime: timeText(world.now()),
    };
  },
};
