import type { Icon } from '../theme/icon';

const SHAPES = {
  30: 'size-30 rounded-10 *:size-17',
  36: 'size-36 rounded-[11px] *:size-20',
  38: 'size-38 rounded-12 *:size-20',
  40: 'size-40 rounded-[13px] *:size-21',
  42: 'size-42 rounded-[13px] *:size-21',
};

interface IconTileProps {
  icon: Icon;
  /** The colour of the icon. The tile has a much lighter shade of it. */
  color: string;
  size?: keyof typeof SHAPES;
}

/** The coloured icon at the start of a row. */
export const IconTile = ({ icon: Drawing, color, size = 36 }: IconTileProps) => (
  <span
    className={`flex shrink-0 items-center justify-center bg-current/12 dark:bg-current/20 ${SHAPES[size]}`}
    style={{ color }}
  >
    <Drawing />
  </span>
);
