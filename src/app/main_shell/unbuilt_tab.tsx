import type { ReactNode } from 'react';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import ConstructionIcon from '~icons/ic/outline-construction';
import type { TabPage, TabPageProps } from './tab_page';

export const PlainTab = ({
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
