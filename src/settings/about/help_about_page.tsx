import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { pages } from '@/app/navigation/pages';
import { openUrlExternally } from '@/platform/links';
import { TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { SettingsNavRow, SettingsSection } from '@/ui_kit/basics/settings_rows';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import { type PageView, push } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import AgreementIcon from '~icons/ic/outline-description';
import FeedbackIcon from '~icons/ic/outline-feedback';
import DisclaimerIcon from '~icons/ic/outline-gavel';
import HelpIcon from '~icons/ic/outline-help-center';
import CollectedIcon from '~icons/ic/outline-list-alt';
import CancelIcon from '~icons/ic/outline-person-remove';
import PolicyIcon from '~icons/ic/outline-policy';
import SharedIcon from '~icons/ic/outline-share';
import SupportIcon from '~icons/ic/outline-support-agent';
import UpdateIcon from '~icons/ic/outline-system-update';
import MemberIcon from '~icons/ic/outline-workspace-premium';
import { appVersionLabel, latestVersionTitle } from '../update/update_check';
import { contactChannels, showServiceContacts } from './contact_sheet';
import { HelpAboutScreen } from './help_about_screen';
import type { ServiceContactInfo } from './service_contact';

interface Document {
  documentKey: string;
  title: string;
  subtitle: string;
  icon: Icon;
}

const DOCUMENTS: Document[] = [
  {
    documentKey: 'user_agreement',
    title: '用户协议',
    subtitle: '平台服务与使用规则',
    icon: AgreementIcon,
  },
  {
    documentKey: 'member_service_agreement',
    title: '权益服务协议',
    subtitle: '权益内容与服务说明',
    icon: MemberIcon,
  },
  {
    documentKey: 'privacy_policy',
    title: '隐私政策',
    subtitle: '个人信息处理与保护',
    icon: PolicyIcon,
  },
  {
    documentKey: 'disclaimer',
    title: '免责声明',
    subtitle: '责任边界与风险提示',
    icon: DisclaimerIcon,
  },
  {
    documentKey: 'info_collect_list',
    title: '信息收集清单',
    subtitle: '收集目的、范围与方式',
    icon: CollectedIcon,
  },
  {
    documentKey: 'info_share_list',
    title: '信息共享清单',
    subtitle: '合作方与共享信息范围',
    icon: SharedIcon,
  },
];

const HELP = { icon: HelpIcon, tint: 'var(--color-info)', title: '帮助中心' };
const SUPPORT = { icon: SupportIcon, tint: 'var(--color-success)', title: '联系服务团队' };
const FEEDBACK = { icon: FeedbackIcon, tint: 'var(--color-companion)', title: '意见反馈' };

export const HelpAboutPage: PageView = observer(() => {
  const screen = useScreen((scope) => new HelpAboutScreen(scope));
  return (
    <PageFrame title="帮助与关于" subtitle="支持、透明与账户选择">
      <PullToRefreshList
        rows={[screen]}
        row={() => <HelpAndAbout screen={screen} />}
        onRefresh={screen.load}
        failure={screen.failure}
        className="px-16 pt-8 pb-safe"
      />
    </PageFrame>
  );
});

const HelpAndAbout = observer(({ screen }: { screen: HelpAboutScreen }) => (
  <div className="flex flex-col gap-22 pb-24">
    <AboutHeaderCard screen={screen} />
    <ServiceSection screen={screen} />
    <SettingsSection title="协议透明度">
      {DOCUMENTS.map(({ documentKey, ...row }) => (
        <SettingsNavRow
          key={documentKey}
          {...row}
          tint="var(--color-accent)"
          onTap={() => push(pages.legalDocument, { documentKey, title: row.title })}
        />
      ))}
    </SettingsSection>
    <SettingsSection title="账户管理">
      <SettingsNavRow
        icon={CancelIcon}
        tint="var(--color-danger)"
        title="申请注销账户"
        subtitle="查看申请状态或撤销申请"
        onTap={() => push(pages.accountCancellation)}
      />
    </SettingsSection>
    {screen.contacts && <AboutFooter contacts={screen.contacts} />}
  </div>
));

const AboutHeaderCard = observer(({ screen: { app, update } }: { screen: HelpAboutScreen }) => {
  const latest = update?.latestVersion ? latestVersionTitle(update) : '待检查';
  return (
    <div className="flex flex-col items-center rounded-22 bg-surface bg-linear-135 from-header-gradient-top via-accent/14 to-surface px-16 py-24 text-center dark:via-accent/28">
      <img src="/assets/logo/1024x1024-Transparent.png" alt="" className="size-72 rounded-20" />
      <p className="mt-10 ps-2 text-[1.6875rem] leading-tight font-black tracking-[2px]">Tavrel</p>
      <p className="mt-2 text-12 font-bold tracking-[1.6px] text-secondary">Orvendi</p>
      <p className="mt-8 text-13 text-secondary">找到合拍的人，开一局刚刚好</p>
      <p className="mt-14 rounded-full bg-surface/72 px-14 py-6 text-12 font-semibold text-secondary">
        {app ? `当前 ${appVersionLabel(app)} · 最新 ${latest}` : '正在读取版本'}
      </p>
    </div>
  );
});

const ServiceSection = observer(({ screen }: { screen: HelpAboutScreen }) => {
  const { app, contacts, isChecking, checkVersion, openHelpCentre, scope, load } = screen;
  const channels = contacts ? contactChannels(contacts) : [];
  return (
    <SettingsSection title="版本与服务">
      <SettingsNavRow
        icon={UpdateIcon}
        tint="var(--color-accent)"
        title="检查版本更新"
        subtitle={app ? `当前 ${appVersionLabel(app)}` : '正在读取当前版本'}
        trailing={isChecking && <LoadingIndicator />}
        onTap={checkVersion}
      />
      {!contacts &&
        [HELP, SUPPORT, FEEDBACK].map((row) => (
          <SettingsNavRow
            key={row.title}
            {...row}
            subtitle={scope.failure('contacts') ? '加载失败，点击重试' : '正在读取'}
            onTap={load}
          />
        ))}
      {contacts?.serviceUrl && (
        <SettingsNavRow {...HELP} subtitle="常见问题与使用指引" onTap={openHelpCentre} />
      )}
      {contacts && channels.length > 0 && (
        <SettingsNavRow
          {...SUPPORT}
          subtitle={channels.map(({ shortName }) => shortName).join('、')}
          onTap={() => showServiceContacts(contacts)}
        />
      )}
      {contacts && !contacts.feedbackDisabled && (
        <SettingsNavRow
          {...FEEDBACK}
          subtitle="提交问题并查看回复"
          onTap={() => push(pages.feedback, { tips: contacts.feedbackTips })}
        />
      )}
    </SettingsSection>
  );
});

function AboutFooter({ contacts }: { contacts: ServiceContactInfo }): ReactNode {
  const { footerIcpText, footerIcpUrl, footerCopyrightText } = contacts;
  return (
    <footer className="flex flex-col items-center gap-5 text-center text-10 text-tertiary">
      {footerIcpText && footerIcpUrl ? (
        <TextLinkButton
          label={footerIcpText}
          onTap={() => openUrlExternally(footerIcpUrl)}
          className="tap font-normal!"
        />
      ) : (
        footerIcpText && <p>{footerIcpText}</p>
      )}
      {footerCopyrightText && <p>{footerCopyrightText}</p>}
    </footer>
  );
}
