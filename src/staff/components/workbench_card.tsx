import type { ReactNode } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';

interface WorkbenchCardProps {
  /** Makes the whole card a button. */
  onTap?: () => void;
  /** Padding and layout of the content. */
  className?: string;
  children: ReactNode;
}

const LOOK = 'w-full rounded-20 border bg-surface';

export const WorkbenchCard = ({ onTap, className = 'p-16', children }: WorkbenchCardProps) =>
  onTap ? (
    <Tappable onTap={onTap} press="shrink" className={`${LOOK} text-start ${className}`}>
      {children}
    </Tappable>
  ) : (
    <div className={`${LOOK} ${className}`}>{children}</div>
  );
