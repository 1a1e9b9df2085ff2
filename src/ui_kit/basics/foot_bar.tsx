import type { ReactNode } from 'react';
import { DoubleTapShield } from './double_tap_shield';

interface FootBarProps {
  /** How the buttons in it stand. */
  className?: string;
  /** Another bar stands between it and the phone's own strip. */
  raised?: boolean;
  /** The step of a form that it is for: the second tap of a double tap is not meant for the next one. */
  step?: string | number;
  children: ReactNode;
}

/** Holds what a page is for at its foot, clear of the phone's own strip. */
export const FootBar = ({ className = '', raised = false, step, children }: FootBarProps) => (
  <footer
    className={`relative shrink-0 border-t bg-surface px-16 pt-10 ${raised ? 'pb-10' : 'pb-[calc(env(safe-area-inset-bottom,0px)+12px)]'} ${className}`}
  >
    {children}
    {step !== undefined && <DoubleTapShield key={step} />}
  </footer>
);
