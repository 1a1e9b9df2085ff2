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
import { offerYouthMode, promptForcedYouthMode } from './youth_prompts';

export { refreshUnreadCounts, unreadOnMessagesTab } from './unread_counts';

/** Called at start-up to load the user's data. Features add their own here. */
const START_TASKS: (() => unknown)[] = [
  openChat,
  imUserPreferences.load,
  reloadFeatureSwitches,
  notificationPreferences.load,
  hapticSetting.load,
  refreshUnreadCounts,
  connectAppStore,
  lookUpPayments,
  resumeUpload,
  offerUpdate,
];

/** The App Store may still have to deliver purchases from before a restart, or after a parent's approval. */
async function connectAppStore() {
  if (platformName() !== 'ios') return;
  const [{ appleMembership }, { appleRecharge }] = await Promise.all([
    import('@/member/centre/apple_membership'),
    import('@/wallet/recharge/apple_recharge'),
  ]);
  appleMembership.connect();
  await appleRecharge.warmUp();
}

/** The prompts after the start. Features add their own here. */
const PROMPTS: (() => Promise<unknown>)[] = [showNewAnnouncement, promptForcedYouthMode, offerYouthMode];

/** A failed task does not affect the others. */
function startAll(tasks: readonly (() => unknown)[]) {
  void Promise.allSettled(tasks.map(async (task) => task()));
}

function startUserServices() {
  pushService.markPushUiReady(findTappedChat);
  badgeSync.start(unreadOnIcon);
  startAll(START_TASKS);
}

/** Like `launch`, but without prompts, for a start with a page above the main shell. */
export async function resumeUserServices() {
  startUserServices();
  await pushService.allowPushRegistration();
}

let notificationPrompt: Promise<void> | undefined;

/** Called when the main shell is open. */
export async function launch() {
  startUserServices();
  startAll(PROMPTS);
  // Asks once per start, because the permission applies to all accounts.
  notificationPrompt ??= promptForNotifications().catch(() => undefined);
  await notificationPrompt;
  // Only now, because the user may have just answered the prompt.
  await pushService.allowPushRegistration();
}
