import { openAppSettings, openNotificationSettings } from '@/platform/permissions';
import { showWarningToast } from '../overlays/toasts';

/** Leads to the settings of the phone. A browser does not open its own, so the user hears what to do there. */
export async function leadToAppSettings() {
  if (!(await openAppSettings())) showWarningToast('无法打开系统设置，请手动开启权限');
}

/** The same for those of notices, or of one kind of them. */
export async function leadToNotificationSettings(channelId?: string) {
  if (!(await openNotificationSettings(channelId))) showWarningToast('暂时无法打开系统设置');
}
