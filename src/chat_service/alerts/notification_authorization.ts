import { globalCache } from '@/core/storage/cache_store';
import { textOf } from '@/core/values/readers';
import { platformName } from '@/platform/device';
import { askHost } from '@/platform/host_channels';
import {
  checkPermission,
  isAllowed,
  KelvaroPermission,
  KelvaroPermissionState,
  requestPermission,
} from '@/platform/permissions';

/** Whether the app may show notifications. "notDetermined" until the user was asked. */
export type KelvaroNotificationAuthorizationState = 'authorized' | 'denied' | 'notDetermined' | 'restricted';

const ASKED_KEY = 'notification_authorization_attempted_v1';

const IOS_STATES: Record<string, KelvaroNotificationAuthorizationState> = {
  not_determined: 'notDetermined',
  authorized: 'authorized',
  provisional: 'authorized',
  ephemeral: 'authorized',
  denied: 'denied',
  restricted: 'restricted',
};

export async function getNotificationAuthorizationState(): Promise<KelvaroNotificationAuthorizationState> {
  if (platformName() === 'ios') {
    const answer = await askHost('kelvaro/system_settings', 'getNotificationAuthorizationState');
    const state = IOS_STATES[textOf(answer).toLowerCase()];
    if (state) return state;
  }
  const permission = await checkPermission(KelvaroPermission.notification);
  if (isAllowed(permission)) return 'authorized';
  if (permission === KelvaroPermissionState.restricted) return 'restricted';
  if (permission === KelvaroPermissionState.permanentlyDenied) return 'denied';
  return wasAsked() ? 'denied' : 'notDetermined';
}

/** Shows the system dialog. */
export async function requestNotificationAuthorization(): Promise<KelvaroNotificationAuthorizationState> {
  const permission = await requestPermission(KelvaroPermission.notification);
  globalCache.keep(ASKED_KEY, true);
  return isAllowed(permission) ? 'authorized' : getNotificationAuthorizationState();
}

/** Phones report "denied" before and after the dialog, so the app remembers that it was shown. */
function wasAsked() {
  try {
    return globalCache.read(ASKED_KEY) === true;
  } catch {
    return false;
  }
}
