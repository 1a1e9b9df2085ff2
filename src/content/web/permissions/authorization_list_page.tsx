import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { SegmentedTabs } from '@/ui_kit/chips/segmented_tabs';
import { type PageView, page, push } from '@/ui_kit/navigation';
import ChevronIcon from '~icons/ic/round-chevron-right';
import WebsiteIcon from '~icons/ic/round-language';
import ProgramIcon from '~icons/ic/round-widgets';
import { MiniProgramIcon } from '../../mini_programs/mini_program_icon';
import { miniProgramRecords } from '../../mini_programs/mini_program_records';
import { AuthorizationDetailPage } from './authorization_detail_page';
import { type AuthorizationScope, authorizationStore, type PermissionRules } from './authorization_store';

const TABS = [
  { value: 'web', label: '网站管理' },
  { value: 'miniProgram', label: '小程序管理' },
] as const;

const detailPage = page(() => AuthorizationDetailPage);

export const ThirdPartyAuthorizationPage: PageView = () => {
  const [scope, setScope] = useState<AuthorizationScope>('web');
  return (
    <PageFrame title="三方授权管理" className="flex flex-col">
      <div className="px-16 py-8">
        <SegmentedTabs items={TABS} selectedValue={scope} onSelected={setScope} />
      </div>
      <div className="flex min-h-0 grow flex-col gap-10 scroll-y px-16 pt-4 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]">
        {scope === 'web' ? <WebsiteList /> : <MiniProgramList />}
      </div>
    </PageFrame>
  );
};

function summaryOf(rules: PermissionRules) {
  const decisions = Object.values(rules);
  const allowed = decisions.filter((decision) => decision === 'allow').length;
  return decisions.length ? `已记录 ${decisions.length} 项权限 · 允许 ${allowed} 项` : '暂无已记住权限';
}

const WebsiteList = observer(() => {
  const records = authorizationStore.list('web');
  if (!records.length) {
    return (
      <EmptyStateView
        icon={WebsiteIcon}
        title="暂无网站授权记录"
        description="网页申请权限并选择记住后会显示在这里"
      />
    );
  }
  return records.map(({ host, rules }) => (
    <AuthorizationListRow
      key={host}
      picture={
        <span className="flex size-42 shrink-0 items-center justify-center rounded-[15px] bg-accent-tint text-accent">
          <WebsiteIcon className="size-22" />
        </span>
      }
      title={host}
      subtitle={summaryOf(rules)}
      onTap={() => push(detailPage, { host, scope: 'web' })}
    />
  ));
});

/** All recently opened mini programs, including those without permissions. */
const MiniProgramList = observer(() => {
  const records = miniProgramRecords.all;
  if (!records.length) {
    return (
      <EmptyStateView icon={ProgramIcon} title="暂无小程序记录" description="打开过的小程序会显示在这里" />
    );
  }
  return records.map((program) => {
    const { host, title, icon, description } = program;
    return (
      <AuthorizationListRow
        key={host}
        picture={<MiniProgramIcon url={icon} title={title || host} id={host} size={42} />}
        title={title.trim() || host}
        subtitle={[description.trim(), host].filter(Boolean).join(' · ')}
        onTap={() => push(detailPage, { host, scope: 'miniProgram', program })}
      />
    );
  });
});

interface RowProps {
  picture: ReactNode;
  title: string;
  subtitle: string;
  onTap: () => void;
}

const AuthorizationListRow = ({ picture, title, subtitle, onTap }: RowProps) => (
  <Tappable
    onTap={onTap}
    press="tint"
    className="flex w-full shrink-0 items-center gap-12 rounded-16 border bg-surface p-12 text-start"
  >
    {picture}
    <span className="min-w-0 grow">
      <span className="block truncate text-14 font-black">{title}</span>
      <span className="mt-3 block truncate text-12 text-secondary">{subtitle}</span>
    </span>
    <ChevronIcon className="size-20 shrink-0 text-tertiary" />
  </Tappable>
);
