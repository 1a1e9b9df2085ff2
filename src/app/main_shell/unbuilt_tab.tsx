import type { ReactNode } from 'react';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { SettingsGroupCard, SettingsNavRow } from '@/ui_kit/basics/settings_rows';
import { push } from '@/ui_kit/navigation';
import ConstructionIcon from '~icons/ic/outline-construction';
import SettingsIcon from '~icons/ic/outline-settings';
import { pages } from '../navigation/pages';
import type { TabPage, TabPageProps } from './tab_page';

const PlainTab = ({
  title,
  bottomSpace,
  children,
}: Pick<TabPageProps, 'bottomSpace'> & { title: string; children?: ReactNode }) => (
  <div className="flex h-full flex-col pt-safe" style={{ paddingBottom: bottomSpace }}>
    <h1 className="flex min-h-56 items-center px-16 text-22 font-black">{title}</h1>
    {children}
    <EmptyStateView icon={ConstructionIcon} title="这里还没有开放" description="功能正在准备中，敬请期待" />
  </div>
);

/** A tab whose page has yet to come. */
export const unbuiltTab =
  (title: string): TabPage =>
  ({ bottomSpace }) => <PlainTab title={title} bottomSpace={bottomSpace} />;

/** Until the page "我的" stands, it leads to the settings all the same: one signs out there. */
export const UnbuiltMeTab: TabPage = ({ bottomSpace }) => (
  <PlainTab title="我的" bottomSpace={bottomSpace}>
    <div className="px-16">
      <SettingsGroupCard>
        <SettingsNavRow
          icon={SettingsIcon}
          tint="var(--color-accent)"
          title="设置"
          subtitle="账号、通知与通用设置"
          onTap={() => push(pages.settings)}
        />
      </SettingsGroupCard>
    </div>
  </PlainTab>
);
