import { when } from 'mobx';
import {
  getNotificationAuthorizationState,
  requestNotificationAuthorization,
} from '@/chat_service/alerts/notification_authorization';
import { notificationPreferences } from '@/chat_service/preferences/notification_preferences';
import { globalCache } from '@/core/storage/cache_store';
import { isJsonObject, readInt } from '@/core/values/readers';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { guideToNotificationSettings } from '@/ui_kit/prompts/app_settings';
import NotificationsIcon from '~icons/ic/round-notifications-active';
import { promptOverShell } from './questions';

const KEY = 'notification_permission_prompt_v2';
const HOUR = 3_600_000;
const MAX_PAUSE_HOURS = 72;

/** Asks for the notification permission, with long pauses in between. */
export async function promptForNotifications() {
  const state = await getNotificationAuthorizationState();
  if (state === 'authorized') void enableSystemPush();
  else if (state === 'notDetermined') {
    // Only waits for its turn. The browser's own prompt may stay open for long and must not block the app's.
    await promptOverShell(async () => undefined);
    await requestPermission();
  } else if (!isPaused()) await promptOverShell(showGuide);
}

async function requestPermission() {
  const isAuthorized = (await requestNotificationAuthorization()) === 'authorized';
  pauseGuide(isAuthorized ? 0 : 24);
  if (isAuthorized) void enableSystemPush();
}

/** The system asks only once. After that the user has to change its settings. */
async function showGuide() {
  const agreed = await showConfirmDialog({
    title: '开启系统通知',
    message: '开启通知后，离开Tavrel时也能及时收到新消息。',
    confirmLabel: '去开启',
    cancelLabel: '暂不',
    icon: NotificationsIcon,
  });
  // Not awaited, because a browser's prompt may stay open for long.
  if (agreed) void guideToNotificationSettings();
  pauseGuide(agreed ? 24 : MAX_PAUSE_HOURS);
}

const enableSystemPush = () =>
  when(() => notificationPreferences.available)
    .then(notificationPreferences.enableSystemPush)
    .catch(() => undefined);

/** Ignores an impossibly long pause, which was stored while the clock was wrong. */
function isPaused(): boolean {
  const record = globalCache.read(KEY);
  const left = isJsonObject(record) ? readInt(record.deferredUntil, 0) - Date.now() : 0;
  return left > 0 && left <= MAX_PAUSE_HOURS * HOUR;
}

const pauseGuide = (hours: number) =>
  globalCache.keep(KEY, { deferredUntil: hours ? Date.now() + hours * HOUR : null });
