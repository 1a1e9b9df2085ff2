import { imUserPreferences } from '@/chat_service/preferences/im_user_preferences';
import { notificationPreferences } from '@/chat_service/preferences/notification_preferences';
import { hapticSetting } from '@/core/config/appearance';
import { reloadFeatureSwitches } from '@/core/config/feature_switches';
import { platformName } from '@/platform/device';
import { resumeUpload } from '@/profile/editor/unfinished_upload';
import { badgeSync } from '../push/badge_sync';
import { pushService } from '../push/push_service';
import { showNewAnnouncement } from './announcement_prompt';
import { findTappedChat, openChat } from './chat_services';
import { promptForNotifications } from './notification_prompt';
import { lookUpPayments } from './open_payments';
import { refreshUnreadCounts, unreadOnIcon } from './unread_counts';
import { offerUpdate } from './update_offer';
import { offerYouthMode, tellOfForcedYouthMode } from './youth_prompts';

export { refreshUnreadCounts, unreadOnMessagesTab } from './unread_counts';

/** Brings up to date what the app holds for the signed-in user. A feature adds its line here. */
const REFRESHES: (() => unknown)[] = [
  openChat,
  imUserPreferences.load,
  reloadFeatureSwitches,
  notificationPreferences.load,
  hapticSetting.load,
  refreshUnreadCounts,
  takeInPurchases,
  lookUpPayments,
  resumeUpload,
  offerUpdate,
];

/** An iPhone may still have a purchase to deliver that the app did not live to see. */
async function takeInPurchases() {
  if (platformName() !== 'ios') return;
  const { appleMembership } = await import('@/member/centre/apple_membership');
  appleMembership.connect();
}

/** What the user is asked after the start, each by itself. A feature adds its line here. */
const PROMPTS: (() => Promise<unknown>)[] = [showNewAnnouncement, tellOfForcedYouthMode, offerYouthMode];

/** A failure of one of them is its own affair. */
function startAll(tasks: readonly (() => unknown)[]) {
  void Promise.allSettled(tasks.map(async (task) => task()));
}

/** Starts the services of whoever is signed in now. */
function startUserServices() {
  pushService.markPushUiReady(findTappedChat);
  badgeSync.start(unreadOnIcon);
  startAll(REFRESHES);
}

/** The user came back to an account that the app had left, or to a page over the main shell: no new questions. */
export async function resumeUserServices() {
  startUserServices();
  await pushService.allowPushRegistration();
}

let noticesSettled: Promise<void> | undefined;

/** Runs once the main shell stands. */
export async function launch() {
  startUserServices();
  startAll(PROMPTS);
  // It concerns the phone: whoever signs in next need not hear it again.
  noticesSettled ??= promptForNotifications().catch(() => undefined);
  await noticesSettled;
  // Only now, since the user may just have decided about notices.
  await pushService.allowPushRegistration();
}
