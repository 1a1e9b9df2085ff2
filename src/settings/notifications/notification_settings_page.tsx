import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import { notificationPreferences } from '@/chat_service/preferences/notification_preferences';
import { AwaitedView } from '@/ui_kit/basics/awaited_view';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { SettingsNavRow, SettingsSection, SettingsSwitchRow } from '@/ui_kit/basics/settings_rows';
import { type PageView, push } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import VibrationIcon from '~icons/ic/outline-vibration';
import BannerIcon from '~icons/ic/outline-web-asset';
import MusicIcon from '~icons/ic/round-music-note';
import NotificationsIcon from '~icons/ic/round-notifications-active';
import SoundIcon from '~icons/ic/round-volume-up';
import { NotificationSettingsScreen } from './notification_settings_screen';

export const NotificationSettingsPage: PageView = observer(() => {
  const screen = useScreen((scope) => new NotificationSettingsScreen(scope));
  return (
    <PageFrame title="通知设置" className="scroll-y pb-safe">
      {screen.isKnown ? (
        <div className="flex flex-col gap-20 px-16 pt-8 pb-24">
          <SystemSection screen={screen} />
          <InAppSection screen={screen} />
          <SettingsSection title="提示音">
            <SettingsNavRow
              icon={MusicIcon}
              tint="var(--color-companion)"
              title="消息提示音"
              subtitle="同时用于系统通知和应用内新消息"
              trailingText={screen.soundLabel}
              onTap={() => push(pages.messageSound)}
            />
          </SettingsSection>
        </div>
      ) : (
        <AwaitedView
          loadingText="正在同步通知设置"
          failure={screen.failure}
          onRetry={screen.loadPreferences}
        />
      )}
    </PageFrame>
  );
});

const SystemSection = observer(({ screen }: { screen: NotificationSettingsScreen }) => {
  const { authorization, offersBannerGuide, enableSystemNotifications, showBannerGuide, scope } = screen;
  const isAllowed = authorization === 'authorized';
  return (
    <SettingsSection title="系统通知">
      <SettingsNavRow
        icon={NotificationsIcon}
        tint="var(--color-accent)"
        title="系统通知"
        subtitle={isAllowed ? '已允许在锁屏和通知中心接收新消息' : '未开启，点击前往系统完成授权'}
        trailingText={isAllowed ? '已开启' : '未开启'}
        chevron={!isAllowed}
        onTap={isAllowed || scope.isBusy('system') ? undefined : enableSystemNotifications}
      />
      {offersBannerGuide && (
        <SettingsNavRow
          icon={BannerIcon}
          tint="var(--color-info)"
          title="横幅通知"
          subtitle="消息只在通知栏、不在屏幕顶部弹出时，点此查看开启方法"
          trailingText="查看"
          onTap={scope.isBusy('bannerGuide') ? undefined : showBannerGuide}
        />
      )}
    </SettingsSection>
  );
});

const InAppSection = observer(({ screen: { scope, change } }: { screen: NotificationSettingsScreen }) => {
  const { inAppBannerEnabled, inAppSoundEnabled, inAppVibrateEnabled } = notificationPreferences.preferences;
  return (
    <SettingsSection title="应用内提醒">
      <SettingsSwitchRow
        icon={BannerIcon}
        tint="var(--color-info)"
        title="新消息横幅"
        subtitle="使用Tavrel时在页面顶部展示消息摘要"
        value={inAppBannerEnabled}
        busy={scope.isBusy('banner')}
        onChange={(value) => change('banner', { inAppBannerEnabled: value })}
      />
      <SettingsSwitchRow
        icon={SoundIcon}
        tint="var(--color-success)"
        title="应用内提示音"
        subtitle="收到新消息时播放提示音"
        value={inAppSoundEnabled}
        busy={scope.isBusy('sound')}
        onChange={(value) => change('sound', { inAppSoundEnabled: value })}
      />
      <SettingsSwitchRow
        icon={VibrationIcon}
        tint="var(--color-warning)"
        title="新消息震动"
        subtitle="收到新消息时提供短促震动反馈"
        value={inAppVibrateEnabled}
        busy={scope.isBusy('vibrate')}
        onChange={(value) => change('vibrate', { inAppVibrateEnabled: value })}
      />
    </SettingsSection>
  );
});
