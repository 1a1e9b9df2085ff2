import { observer } from 'mobx-react-lite';
import { pages } from '@/app/navigation/pages';
import { appearance } from '@/core/config/appearance';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { SettingsGroupCard, SettingsNavRow, SettingsSection } from '@/ui_kit/basics/settings_rows';
import { type Page, type PageView, push } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import { formatFileSize } from '@/ui_kit/theme/size_text';
import { youthMode } from '@/youth_mode/youth_mode';
import CleanIcon from '~icons/ic/outline-cleaning-services';
import YouthIcon from '~icons/ic/outline-family-restroom';
import HelpIcon from '~icons/ic/outline-help-outline';
import PrivacyIcon from '~icons/ic/outline-lock';
import NotificationsIcon from '~icons/ic/outline-notifications';
import ThemeIcon from '~icons/ic/outline-palette';
import AccountsIcon from '~icons/ic/outline-switch-account';
import GeneralIcon from '~icons/ic/outline-tune';
import AuthorizationsIcon from '~icons/ic/outline-verified-user';
import LogoutIcon from '~icons/ic/round-logout';
import { SettingsHomeScreen } from './settings_home_screen';
import { chooseTheme, THEME_LABELS } from './theme_choice';

export const SettingsHomePage: PageView = observer(() => {
  const screen = useScreen((scope) => new SettingsHomeScreen(scope));
  /** Disables the rows during a logout. */
  const unlessLeaving = (action: () => void) => (screen.isLoggingOut ? undefined : action);
  const opens = (page: Page) => unlessLeaving(() => push(page));

  return (
    <PageFrame title="设置" className="scroll-y pb-safe">
      <div className="flex flex-col gap-20 px-16 pt-8 pb-24">
        <SettingsSection title="账号">
          <SettingsNavRow
            icon={AccountsIcon}
            tint="var(--color-accent)"
            title="切换账号"
            subtitle="添加或切换已登录账号"
            onTap={opens(pages.accountSwitch)}
          />
        </SettingsSection>
        <SettingsSection title="偏好">
          <SettingsNavRow
            icon={ThemeIcon}
            tint="var(--color-companion)"
            title="主题模式"
            subtitle="选择跟随系统、浅色或深色外观"
            trailingText={THEME_LABELS[appearance.preference]}
            onTap={unlessLeaving(chooseTheme)}
          />
          <SettingsNavRow
            icon={GeneralIcon}
            tint="var(--color-info)"
            title="通用设置"
            subtitle="聊天、键盘、翻译与操作反馈"
            onTap={opens(pages.generalSettings)}
          />
          <SettingsNavRow
            icon={NotificationsIcon}
            tint="var(--color-warning)"
            title="通知设置"
            subtitle="系统通知、应用内提醒与提示音"
            onTap={opens(pages.notificationSettings)}
          />
        </SettingsSection>
        <SettingsSection title="隐私与授权">
          <SettingsNavRow
            icon={PrivacyIcon}
            tint="var(--color-accent)"
            title="隐私设置"
            subtitle="阅读状态与在线状态"
            onTap={opens(pages.privacySettings)}
          />
          <SettingsNavRow
            icon={AuthorizationsIcon}
            tint="var(--color-confirm)"
            title="三方授权管理"
            subtitle="管理网站和小程序的设备权限"
            onTap={opens(pages.webAuthorizations)}
          />
          <SettingsNavRow
            icon={YouthIcon}
            tint="var(--color-success)"
            title="青少年模式"
            subtitle="限时使用、精选内容与监护密码"
            trailingText={youthMode.hasStatus ? (youthMode.status.enabled ? '已开启' : '未开启') : ''}
            onTap={opens(pages.youthMode)}
          />
        </SettingsSection>
        <SettingsSection title="存储">
          <CacheRow screen={screen} />
        </SettingsSection>
        <SettingsSection title="支持">
          <SettingsNavRow
            icon={HelpIcon}
            tint="var(--color-info)"
            title="帮助与关于"
            subtitle="版本、服务支持、协议与账户管理"
            onTap={opens(pages.helpAbout)}
          />
        </SettingsSection>
        <SettingsGroupCard>
          <SettingsNavRow
            icon={LogoutIcon}
            tint="var(--color-danger)"
            titleColor="var(--color-danger)"
            title={screen.isLoggingOut ? '正在退出…' : '退出登录'}
            subtitle="退出当前账号并返回登录页"
            onTap={unlessLeaving(screen.logout)}
          />
        </SettingsGroupCard>
      </div>
    </PageFrame>
  );
});

const CacheRow = observer(({ screen }: { screen: SettingsHomeScreen }) => {
  const { cache, isMeasuring, isCleaning, isLoggingOut } = screen;
  const total = formatFileSize(cache?.totalBytes ?? 0);
  return (
    <SettingsNavRow
      icon={CleanIcon}
      tint="var(--color-coaching)"
      title={isCleaning ? '正在清理…' : '清理过期缓存'}
      subtitle={
        isMeasuring ? '正在统计媒体缓存' : `共 ${total}，其中 ${cache?.cleanableFileCount ?? 0} 个可清理`
      }
      trailingText={isMeasuring ? '统计中…' : formatFileSize(cache?.cleanableBytes ?? 0)}
      onTap={isCleaning || isLoggingOut ? undefined : screen.cleanCache}
    />
  );
});
