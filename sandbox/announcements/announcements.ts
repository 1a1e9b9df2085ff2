import { type World, worldPart } from '../world';

export interface Announcement {
  id: string;
  title: string;
  contentHtml: string;
  publishedAt: number;
  /** A picture of `world/banners/` for those that stand above the others. */
  cover?: string;
}

/** What the platform has told everybody, newest first, and the one that pops up after the start. */
export const announcementsIn = worldPart((): { rows: Announcement[]; popup?: Announcement } => ({
  rows: [],
}));

export function announce(world: World, text: Pick<Announcement, 'title' | 'contentHtml'>): Announcement {
  const announcement = { id: world.newId(), publishedAt: world.now(), ...text };
  announcementsIn(world).rows.unshift(announcement);
  return announcement;
}
