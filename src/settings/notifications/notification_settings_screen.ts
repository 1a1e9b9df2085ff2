import { makeAutoObservable } from 'mobx';
import { rawSoundCandidates, soundWithKey } from '@/chat_service/alerts/message_sound';
import {
  getNotificationAuthorizationState,
  type KelvaroNotificationAuthorizationState,
  requestNotificationAuthorization,
} from '@/chat_service/alerts/notification_authorization';
import {
  type NotificationPreferences,
  notificationPreferences,
} from '@/chat_service/preferences/notification_preferences';
import { getDeviceBrand, platformName } from '@/platform/device';
import { lifecycle } from '@/platform/lifecycle';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { guideToNotificationSettings } from '@/ui_kit/prompts/app_settings';
import type { ScreenScope } from '@/ui_kit/screen_model';
import NotificationsIcon from '~icons/ic/round-notifications-active';
import { bannerGuideText } from './banner_guide';

export class NotificationSettingsScreen {
  authorization: KelvaroNotificationAuthorizationState = 'notDetermined';
  private isSystemKnown = false;

  constructor(readonly scope: ScreenScope) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /**
   * Checks the permission again when the app resumes, because the user may have changed it in the system
   * settings.
   */
  async load() {
    this.scope.listen(
      () => lifecycle.state === 'resumed',
      (isInFront) => isInFront && this.followSystem(),
    );
    await Promise.all([this.loadPreferences(), this.followSystem()]);
  }

  loadPreferences() {
    return this.scope.latest('preferences', notificationPreferences.load, this.allowPush);
  }

  /** The switches stay hidden until their state is known. */
  get isKnown() {
    const { scope, isSystemKnown } = this;
    return notificationPreferences.available && (isSystemKnown || !scope.isBusy('system_state'));
  }

  get failure() {
    return this.scope.failure('preferences');
  }

  get soundLabel() {
    const { preferences, sounds } = notificationPreferences;
    return sounds.find(({ soundKey }) => soundKey === preferences.soundKey)?.name ?? '默认提示音';
  }

  /** Some phones don't show permitted notifications as banners. The guide explains how to change that. */
  get offersBannerGuide() {
    return platformName() !== 'ios' && this.authorization === 'authorized';
  }

  change(key: string, changes: Partial<NotificationPreferences>) {
    return this.scope.change(key, () => notificationPreferences.update(changes));
  }

  enableSystemNotifications() {
    return this.scope.act('system', async () => {
      if (this.authorization === 'notDetermined') return this.askSystem();
      // In a browser, the user may have allowed them without leaving the page.
      await this.followSystem();
      if (this.authorization !== 'authorized') await this.leadToSettings();
    });
  }

  showBannerGuide() {
    return this.scope.act('bannerGuide', async () => {
      const platform = platformName();
      const brand = platform === 'android' ? await getDeviceBrand() : '';
      const agrees = await showConfirmDialog({
        title: '开启横幅通知',
        message: bannerGuideText(platform, brand, this.soundLabel),
        confirmLabel: '去开启',
        cancelLabel: '知道了',
        icon: NotificationsIcon,
      });
      if (!agrees) return;
      const [channel] = rawSoundCandidates(soundWithKey(notificationPreferences.preferences.soundKey));
      await guideToNotificationSettings(channel);
    });
  }

  private async followSystem() {
    const isRead = await this.scope.latest('system_state', getNotificationAuthorizationState, (state) => {
      this.authorization = state;
      this.isSystemKnown = true;
    });
    if (isRead) await this.allowPush();
  }

  private async askSystem() {
    this.authorization = await requestNotificationAuthorization();
    if (this.authorization === 'authorized') await notificationPreferences.enableSystemPush();
    else showWarningToast('系统通知权限未开启');
  }

  private async leadToSettings() {
    const agrees = await showConfirmDialog({
      title: '开启系统通知',
      message: '系统通知权限尚未开启，请前往系统通知设置手动开启。',
      confirmLabel: '去开启',
      cancelLabel: '暂不',
      icon: NotificationsIcon,
    });
    if (!agrees) return;
    await guideToNotificationSettings();
    await this.followSystem();
  }

  private async allowPush() {
    if (this.authorization !== 'authorized') return;
    await this.scope.act('push', notificationPreferences.enableSystemPush);
  }
}
