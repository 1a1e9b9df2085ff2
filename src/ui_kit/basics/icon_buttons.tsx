import SearchIcon from '~icons/ic/round-search';
import type { Icon } from '../theme/icon';
import { LoadingIndicator } from './loading_indicator';
import { Tappable } from './tappable';

interface IconButtonProps {
  icon: Icon;
  label: string;
  onTap: () => void;
}

/** The small icons in the headers of the main tabs. */
export const ToolbarIconButton = ({
  icon: Drawing,
  label,
  onTap,
  iconSize = 23,
}: IconButtonProps & { iconSize?: number }) => (
  <Tappable
    label={label}
    onTap={onTap}
    className="tap flex size-40 shrink-0 items-center justify-center text-secondary"
  >
    <Drawing width={iconSize} height={iconSize} />
  </Tappable>
);

export const SearchIconButton = ({ onTap }: { onTap: () => void }) => (
  <ToolbarIconButton icon={SearchIcon} label="搜索" onTap={onTap} iconSize={25} />
);

/** A round button for pages without the usual header. */
export const CircleIconButton = ({ icon: Drawing, label, onTap }: IconButtonProps) => (
  <Tappable
    label={label}
    onTap={onTap}
    className="tap flex size-38 shrink-0 items-center justify-center rounded-full border bg-surface/94 text-primary"
  >
    <Drawing className="size-17" />
  </Tappable>
);

/** A dark round button on pictures. */
export const OverlayIconButton = ({
  icon: Drawing,
  label,
  onTap,
  busy = false,
}: IconButtonProps & { busy?: boolean }) => (
  <Tappable
    label={label}
    disabled={busy}
    onTap={onTap}
    quiet
    className="tap flex size-40 shrink-0 items-center justify-center rounded-full bg-black/54 text-white"
  >
    {busy ? <LoadingIndicator className="text-white" dotSize={4} /> : <Drawing className="size-20" />}
  </Tappable>
);
