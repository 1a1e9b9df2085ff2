import type { ReactNode } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';

interface WorkbenchCardProps {
  /** The whole card leads somewhere. */
  onTap?: () => void;
  /** The inner space and how the content stands. */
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
