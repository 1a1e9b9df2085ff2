import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';

interface WorkbenchActionButtonProps {
  icon: Icon;
  label: string;
  /** Undefined disables the button. */
  onTap?: () => void;
  /** Its width. */
  className?: string;
}

/** An action on a card of the workbench. */
export const WorkbenchActionButton = ({
  icon: Drawing,
  label,
  onTap,
  className = 'w-full',
}: WorkbenchActionButtonProps) => (
  <Tappable
    onTap={onTap}
    className={`tap flex min-h-40 items-center justify-center gap-6 rounded-12 px-12 text-11 font-extrabold ${
      onTap ? 'bg-accent-tint text-accent' : 'bg-page-background text-secondary'
    } ${className}`}
  >
    <Drawing className="size-16 shrink-0" />
    {label}
  </Tappable>
);
