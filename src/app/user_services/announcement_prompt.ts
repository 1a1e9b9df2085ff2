import { fetchPopupAnnouncement } from '@/content/announcements/announcement_api';
import { readSeenIds, rememberSeenId } from '@/content/announcements/seen_ids';
import { launchScope } from './load_user_services';
import { promptOverShell } from './questions';

const SEEN_KEY = 'announcement_popup_seen';
const MAX_SEEN_IDS = 50;

let hasShown = false;

/** Shows each announcement once, and at most one per start of the app. */
export const showNewAnnouncement = () =>
  launchScope.load('announcement', findNew, (show) => show && promptOverShell(show));

async function findNew() {
  const announcement = hasShown ? undefined : await fetchPopupAnnouncement();
  if (!announcement || readSeenIds(SEEN_KEY).includes(announcement.id)) return undefined;
  const { showAnnouncementPopup } = await import('@/content/announcements/announcement_popup');
  return async () => {
    if (hasShown) return;
    hasShown = true;
    rememberSeenId(SEEN_KEY, announcement.id, MAX_SEEN_IDS);
    await showAnnouncementPopup(announcement);
  };
}
