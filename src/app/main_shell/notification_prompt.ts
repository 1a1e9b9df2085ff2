import {
  getNotificationAuthorizationState,
  requestNotificationAuthorization,
} from '@/chat/service/notification_authorization';
import { notificationPreferences } from '@/chat/service/notification_preferences';
import { globalCache } from '@/core/storage/cache_store';
import { isJsonObject, readInt } from '@/core/values/readers';
import { openNotificationSettings } from '@/platform/permissions';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import NotificationsIcon from '~icons/ic/round-notifications-active';

const KEY = 'notification_permission_prompt_v2';
const HOUR = 3_600_000;

/** Asks, and never too often, to let the system show notices. */
export async function promptForNotifications(isShown: () => boolean) {
  const state = await getNotificationAuthorizationState();
  if (state === 'authorized') await enableSystemPush();
  else if (state === 'notDetermined') await askTheSystem();
  else if (Date.now() >= deferredUntil() && isShown()) await showGuide();
}

async function askTheSystem() {
  const isAuthorized = (await requestNotificationAuthorization()) === 'authorized';
  defer(isAuthorized ? 0 : 24);
  if (isAuthorized) await enableSystemPush();
}

/** The system asks only once. Later the user has to go to its settings. */
async function showGuide() {
  const agreed = await showConfirmDialog({
    title: '开启系统通知',
    message: '开启通知后，离开Tavrel时也能及时收到新消息。',
    confirmLabel: '去开启',
    cancelLabel: '暂不',
    icon: NotificationsIcon,
  });
  if (agreed) await openNotificationSettings();
  defer(agreed ? 24 : 72);
}

const enableSystemPush = () => notificationPreferences.enableSystemPush().catch(() => undefined);

function deferredUntil(): number {
  try {
    const record = globalCache.read(KEY);
    return isJsonObject(record) ? readInt(record.deferredUntil, 0) : 0;
  } catch {
    return 0;
  }
}

const defer = (hours: number) =>
  globalCache.keep(KEY, { deferredUntil: hours ? Date.now() + hours * HOUR : null });
