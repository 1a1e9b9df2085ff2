import type { ReactNode } from 'react';
import { PageHeader, type PageHeaderProps } from './page_header';
import { ScrollEdge } from './scroll_edge';

interface PageFrameProps extends PageHeaderProps {
  /** Whether the content scrolls, and the space around it. */
  className?: string;
  /** Stays in sight below the content, such as a `FootBar`. */
  foot?: ReactNode;
  children: ReactNode;
}

/** A page under the usual header. */
export const PageFrame = ({ className = '', foot, children, ...header }: PageFrameProps) => (
  <div className="flex size-full flex-col">
    <PageHeader {...header} />
    <ScrollEdge />
    <main className={`min-h-0 grow ${className}`}>{children}</main>
    {foot}
  </div>
);
