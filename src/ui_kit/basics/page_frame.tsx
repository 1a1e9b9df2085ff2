import type { ReactNode } from 'react';
import { PageHeader, type PageHeaderProps } from './page_header';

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

/** What scrolls under the header fades out instead of being cut off. */
const ScrollEdge = () => (
  <div aria-hidden="true" className="relative z-1">
    <div className="pointer-events-none absolute inset-x-0 h-10 bg-linear-to-b from-page-background to-transparent" />
  </div>
);
