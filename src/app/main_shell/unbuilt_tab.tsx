import type { ReactNode } from 'react';
import { StillToCome } from '../navigation/unbuilt_page';
import type { TabPage, TabPageProps } from './tab_page';

export const PlainTab = ({
  title,
  bottomSpace,
  children,
}: Pick<TabPageProps, 'bottomSpace'> & { title: string; children?: ReactNode }) => (
  <div className="flex h-full flex-col pt-safe" style={{ paddingBottom: bottomSpace }}>
    <h1 className="flex min-h-56 items-center px-16 text-22 font-black">{title}</h1>
    {children}
    <StillToCome />
  </div>
);

/** A tab whose page has yet to come. */
export const unbuiltTab =
  (title: string): TabPage =>
  ({ bottomSpace }) => <PlainTab title={title} bottomSpace={bottomSpace} />;
