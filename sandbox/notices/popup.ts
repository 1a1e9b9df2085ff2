import { worldPart } from '../world';

interface Announcement {
  id: string;
  title: string;
  contentHtml: string;
  publishTime: string;
}

/** The announcement that pops up after the start, if there is one. */
export const popupIn = worldPart((): { announcement?: Announcement } => ({}));
