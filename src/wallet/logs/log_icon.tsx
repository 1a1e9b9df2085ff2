import type { Icon } from '@/ui_kit/theme/icon';

interface LogIconProps {
  icon: Icon;
  color: string;
}

/** The square at the head of a row, in the colour of what the row is about. */
export const LogIcon = ({ icon: Drawing, color }: LogIconProps) => (
  <span
    className="flex size-42 shrink-0 items-center justify-center rounded-[13px] bg-current/12 dark:bg-current/20"
    style={{ color }}
  >
    <Drawing className="size-21" />
  </span>
);
