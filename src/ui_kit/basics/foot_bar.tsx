import type { ReactNode } from 'react';

interface FootBarProps {
  /** How the buttons in it stand. */
  className?: string;
  /** Another bar stands between it and the phone's own strip. */
  raised?: boolean;
  children: ReactNode;
}

/** Holds what a page is for at its foot, clear of the phone's own strip. */
export const FootBar = ({ className = '', raised = false, children }: FootBarProps) => (
  <footer
    className={`shrink-0 border-t bg-surface px-16 pt-10 ${raised ? 'pb-10' : 'pb-[calc(env(safe-area-inset-bottom,0px)+12px)]'} ${className}`}
  >
    {children}
  </footer>
);
