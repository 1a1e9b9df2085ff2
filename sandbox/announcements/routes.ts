/*
 * Serves a world's announcements as a list, as banners, as a popup and one by one, and offers a
 * control that publishes another. All of them use the same state of the world, so a new
 * announcement appears in the next answer.
 */
import { anyone, type Routes, refuse } from '../routes';
import { timeText, type World } from '../world';
import { type Announcement, announce, announcementsIn } from './announcements';

export const announcementRoutes: Routes = {
  'GET /app/announcement/list': anyone(({ world }) => announcementsIn(world).rows.map(summaryRow)),

  'GET /app/announcement/banner': anyone(({ world }) =>
    announcementsIn(world).rows.flatMap(({ id, title, cover }) =>
      cover ? [{ id, title, coverUrl: world.picture(`banners/${cover}.webp`) }] : [],
    ),
  ),

  'GET /app/announcement/popup': anyone(({ world }) => {
    const { popup } = announcementsIn(world);
    return popup && detailRow(popup);
  }),

  'GET /app/announcement/:id': anyone(({ world, param }) =>
    detailRow(
      announcementsIn(world).rows.find(({ id }) => id === param('id')) ?? refuse('公告不存在或已下线'),
    ),
  ),
};

export const announcementControls = {
  // The new announcement goes to the top of the list and replaces the current popup. It has no
  // cover, so the banner route leaves it out.
  announce(world: World, text: { title: string; contentHtml: string }) {
    announcementsIn(world).popup = announce(world, text);
  },
};

const summaryRow = ({ id, title, publishedAt }: Announcement) => ({
  id,
  title,
  publishTime: timeText(publishedAt),
});

const detailRow = (announcement: Announcement) => ({
  ...summaryRow(announcement),
  contentHtml: announcement.contentHtml,
});
