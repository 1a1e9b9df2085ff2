import { imUserPreferences } from '@/chat_service/preferences/im_user_preferences';
import { notificationPreferences } from '@/chat_service/preferences/notification_preferences';
import { hapticSetting } from '@/core/config/appearance';
import { reloadFeatureSwitches } from '@/core/config/feature_switches';
import { platformName } from '@/platform/device';
import { badgeSync } from '../push/badge_sync';
import { pushService } from '../push/push_service';
import { showNewAnnouncement } from './announcement_prompt';
import { findTappedChat, openChat } from './chat_services';
import { promptForNotifications } from './notification_prompt';
import { refreshUnreadCounts, unreadOnIcon } from './unread_counts';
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
];

/** An iPhone may still have a purchase to deliver that the app did not live to see. */
async function takeInPurchases() {
  if (platformName() !== 'ios') return;
  const { appleMembership } = await import('@/member/centre/apple_membership');
  appleMembership.connect();
}

type Prompt = (isShown: () => boolean) => Promise<unknown>;

/** For what concerns the phone: whoever signs in next need not hear it again. */
function once(prompt: Prompt): Prompt {
  let hasRun = false;
  return async (isShown) => {
    if (hasRun) return;
    hasRun = true;
    await prompt(isShown);
  };
}

/** What the user is asked after the start, one thing after another. A feature adds its line here. */
const PROMPTS: Prompt[] = [
  once(offerUpdate),
  (isShown) => showNewAnnouncement(isShown).catch(() => undefined),
  once(promptForNotifications),
  () => tellOfForcedYouthMode().catch(() => undefined),
  () => offerYouthMode().catch(() => undefined),
];

async function offerUpdate(isShown: () => boolean) {
  const { checkForUpdate } = await import('@/settings/update/update_service');
  await checkForUpdate({ manual: false, isShown });
}

/** Starts the services of whoever is signed in now. A failure of one of them is its own affair. */
async function startUserServices() {
  pushService.markPushUiReady(findTappedChat);
  badgeSync.start(unreadOnIcon);
  await Promise.allSettled(REFRESHES.map(async (refresh) => refresh()));
}

/** The user came back to an account that the app had left: no new start, and no questions. */
export async function resumeUserServices() {
  await startUserServices();
  await pushService.allowPushRegistration();
}

/** Runs once the main shell stands. */
export async function launch(isShown: () => boolean) {
  await startUserServices();
  for (const prompt of PROMPTS) {
    if (isShown()) await prompt(isShown);
  }
  // Only now, since the user may just have decided about notices.
  if (isShown()) await pushService.allowPushRegistration();
}
