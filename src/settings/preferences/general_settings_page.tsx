import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import {
  type ImUserPreferences,
  imUserPreferences,
  translationLanguages,
} from '@/chat_service/preferences/im_user_preferences';
import { hapticSetting } from '@/core/config/appearance';
import { isChatFeatureEnabled } from '@/core/config/feature_switches';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { SettingsNavRow, SettingsSection, SettingsSwitchRow } from '@/ui_kit/basics/settings_rows';
import { type PageView, push } from '@/ui_kit/navigation';
import { type OptionSheetItem, showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import AvatarIcon from '~icons/ic/outline-account-circle';
import KeyboardIcon from '~icons/ic/outline-keyboard';
import TranslateIcon from '~icons/ic/outline-translate';
import VibrationIcon from '~icons/ic/outline-vibration';
import GroupsIcon from '~icons/ic/outline-view-list';
import NewLineIcon from '~icons/ic/round-keyboard-return';
import SendIcon from '~icons/ic/round-send';

export const GeneralSettingsPage: PageView = observer(() => {
  const chosen = imUserPreferences.current;
  const language = translationLanguages.find(({ code }) => code === chosen.translationLanguage);
  return (
    <PageFrame title="通用设置" className="scroll-y pb-safe">
      <div className="flex flex-col gap-20 px-16 pt-8 pb-24">
        <SettingsSection title="交互">
          <SettingsNavRow
            icon={GroupsIcon}
            tint="var(--color-accent)"
            title="消息分组与排序"
            subtitle="设置全部、置顶、群聊和密友的显示顺序"
            onTap={() => push(pages.messageGroups)}
          />
          <SettingsSwitchRow
            icon={VibrationIcon}
            tint="var(--color-companion)"
            title="操作时震动"
            subtitle="点击按钮、切换页面时提供触感反馈"
            value={hapticSetting.enabled}
            onChange={hapticSetting.setEnabled}
          />
        </SettingsSection>
        <SettingsSection title="聊天">
          <SettingsSwitchRow
            icon={AvatarIcon}
            tint="var(--color-info)"
            title="聊天中显示自己头像"
            subtitle="关闭后，自己的消息不再显示头像"
            value={chosen.showSelfAvatar}
            onChange={(showSelfAvatar) => imUserPreferences.update({ showSelfAvatar })}
          />
          <SettingsNavRow
            icon={KeyboardIcon}
            tint="var(--color-success)"
            title="键盘设置"
            subtitle="设置回车键是发送还是换行"
            trailingText={chosen.keyboardEnterAction === 'send' ? '发送' : '换行'}
            onTap={chooseEnterKeyAction}
          />
          {isChatFeatureEnabled('message_translation') && (
            <SettingsNavRow
              icon={TranslateIcon}
              tint="var(--color-warning)"
              title="翻译语言"
              subtitle="聊天消息翻译后的目标语言"
              trailingText={language?.label}
              onTap={chooseTranslationLanguage}
            />
          )}
        </SettingsSection>
      </div>
    </PageFrame>
  );
});

const ENTER_KEY_ACTIONS: OptionSheetItem<ImUserPreferences['keyboardEnterAction']>[] = [
  { value: 'send', title: '发送', subtitle: '按回车直接发送消息', icon: SendIcon },
  {
    value: 'newline',
    title: '换行',
    subtitle: '按回车插入新行',
    icon: NewLineIcon,
    iconColor: 'var(--color-info)',
  },
];

async function chooseEnterKeyAction() {
  const keyboardEnterAction = await showOptionSheet({
    title: '回车键功能',
    options: ENTER_KEY_ACTIONS,
    selected: imUserPreferences.current.keyboardEnterAction,
  });
  if (keyboardEnterAction) imUserPreferences.update({ keyboardEnterAction });
}

async function chooseTranslationLanguage() {
  const translationLanguage = await showOptionSheet({
    title: '翻译语言',
    options: translationLanguages.map(({ code, label, flag }) => ({
      value: code,
      title: label,
      leading: flag,
    })),
    selected: imUserPreferences.current.translationLanguage,
  });
  if (translationLanguage) imUserPreferences.update({ translationLanguage });
}
