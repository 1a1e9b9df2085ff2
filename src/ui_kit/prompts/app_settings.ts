import { openAppSettings, openNotificationSettings } from '@/platform/permissions';
import { showWarningToast } from '../overlays/toasts';

/** Opens the phone's settings for the app. Browsers cannot, so there a message explains what to do. */
export async function guideToAppSettings() {
  if (!(await openAppSettings())) showWarningToast('无法打开系统设置，请手动开启权限');
}

/** Like `guideToAppSettings`, for all notifications or one channel. */
export async function guideToNotificationSettings(channelId?: string) {
  if (!(await openNotificationSettings(channelId))) showWarningToast(notificationHint());
}

function notificationHint() {
  // Web views lack `Notification`, and so does Safari on iPhones, except for apps on the home screen.
  if ('Notification' in globalThis) return '请在浏览器的网站设置或手机的系统设置中开启';
  return globalThis.nativeShell ? '暂时无法打开系统设置' : '当前浏览器不支持系统通知';
}
