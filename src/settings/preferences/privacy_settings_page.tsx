import { observer } from 'mobx-react-lite';
import { imUserPreferences } from '@/chat_service/preferences/im_user_preferences';
import { isChatFeatureEnabled } from '@/core/config/feature_switches';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { SettingsSection, SettingsSwitchRow } from '@/ui_kit/basics/settings_rows';
import type { PageView } from '@/ui_kit/navigation';
import ReadIcon from '~icons/ic/outline-mark-chat-read';
import OnlineIcon from '~icons/ic/outline-sensors';

export const PrivacySettingsPage: PageView = observer(() => {
  const chosen = imUserPreferences.current;
  const hasReceipts = isChatFeatureEnabled('read_receipt');
  const hasOnlineStatus = isChatFeatureEnabled('online_status');
  return (
    <PageFrame title="隐私设置" className="scroll-y px-16 pt-8 pb-safe">
      {(hasReceipts || hasOnlineStatus) && (
        <SettingsSection title="即时通讯">
          {hasReceipts && (
            <SettingsSwitchRow
              icon={ReadIcon}
              tint="var(--color-accent)"
              title="消息阅读状态"
              subtitle="关闭后双方都无法看到已读提醒"
              value={chosen.showReadStatus}
              onChange={(showReadStatus) => imUserPreferences.update({ showReadStatus })}
            />
          )}
          {hasOnlineStatus && (
            <SettingsSwitchRow
              icon={OnlineIcon}
              tint="var(--color-success)"
              title="显示在线状态"
              subtitle="关闭后不展示自己与互关用户的在线状态"
              value={chosen.showOnlineStatus}
              onChange={(showOnlineStatus) => imUserPreferences.update({ showOnlineStatus })}
            />
          )}
        </SettingsSection>
      )}
    </PageFrame>
  );
});
