import { type World, worldPart } from '../world';

export interface Announcement {
  id: string;
  title: string;
  contentHtml: string;
  publishedAt: number;
  /** Only pinned announcements have a picture, from `world/banners/`. */
  cover?: string;
}

/** The announcements, newest first, and the one to show after the start. */
export const announcementsIn = worldPart((): { rows: Announcement[]; popup?: Announcement } => ({
  rows: [],
}));

export function announce(world: World, text: Pick<Announcement, 'title' | 'contentHtml'>): Announcement {
  const announcement = { id: world.newId(), publishedAt: world.now(), ...text };
  announcementsIn(world).rows.unshift(announcement);
  return announcement;
}
