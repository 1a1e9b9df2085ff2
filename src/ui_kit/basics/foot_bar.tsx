import type { ReactNode } from 'react';

interface FootBarProps {
  /** The layout of the buttons. */
  className?: string;
  /** Whether another bar is below this one. If not, it keeps clear of the phone's home indicator. */
  raised?: boolean;
  children: ReactNode;
}

/** The bar with the main actions at the bottom of a page. */
export const FootBar = ({ className = '', raised = false, children }: FootBarProps) => (
  <footer
    className={`shrink-0 border-t bg-surface px-16 pt-10 ${raised ? 'pb-10' : 'pb-[calc(env(safe-area-inset-bottom,0px)+12px)]'} ${className}`}
  >
    {children}
  </footer>
);
