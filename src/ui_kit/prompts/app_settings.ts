import { openAppSettings, openNotificationSettings } from '@/platform/permissions';
import { showWarningToast } from '../overlays/toasts';

/** Opens the phone's settings for the app. Browsers cannot, so there a message explains what to do. */
export async function guideToAppSettings() {
  if (!(await openAppSettings())) showWarningToast('无法打开系统设置，请手动开启权限');
}

/** Like `guideToAppSettings`, for all notifications or one channel. */
export async function guideToNotificationSettings(channelId?: string) {
  if (!(await openNotificationSettings(channelId))) showWarningToast('暂时无法打开系统设置');
}
