import type { ReactNode } from 'react';
import { PageHeader, type PageHeaderProps } from './page_header';
import { ScrollEdge } from './scroll_edge';

interface PageFrameProps extends PageHeaderProps {
  /** Padding and scrolling of the content. */
  className?: string;
  /** Fixed below the content, such as a `FootBar`. */
  foot?: ReactNode;
  /** Adds a soft light behind the header. */
  glow?: boolean;
  children: ReactNode;
}

/** A page with the usual header. */
export const PageFrame = ({ className = '', foot, glow = false, children, ...header }: PageFrameProps) => (
  <div className="relative isolate flex size-full flex-col">
    {glow && (
      <div className="absolute inset-x-0 top-0 -z-1 h-320 bg-linear-to-b from-header-gradient-top/30 to-transparent dark:from-header-gradient-top/25" />
    )}
    <PageHeader {...header} />
    {!glow && <ScrollEdge />}
    {/* With a light behind the header, content cannot fade into a single colour, so it is masked. */}
    <main className={`min-h-0 grow ${glow ? 'mask-t-from-[calc(100%-8px)]' : ''} ${className}`}>
      {children}
    </main>
    {foot}
  </div>
);
