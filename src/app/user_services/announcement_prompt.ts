import { fetchPopupAnnouncement } from '@/content/announcements/announcement_service';
import { readSeenIds, rememberSeenId } from '@/content/announcements/seen_ids';

const SEEN_KEY = 'announcement_popup_seen';
const REMEMBERED = 50;

let hasShown = false;

/** Shows each announcement once, and one at most for each start of the app. */
export async function showNewAnnouncement(isShown: () => boolean) {
  if (hasShown) return;
  const announcement = await fetchPopupAnnouncement();
  if (!announcement || !isShown() || readSeenIds(SEEN_KEY).includes(announcement.id)) return;
  const { showAnnouncementPopup } = await import('@/content/announcements/announcement_popup');
  rememberSeenId(SEEN_KEY, announcement.id, REMEMBERED);
  hasShown = true;
  await showAnnouncementPopup(announcement);
}
