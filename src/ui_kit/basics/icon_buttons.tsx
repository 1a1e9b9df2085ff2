import SearchIcon from '~icons/ic/round-search';
import { withOperationHaptic } from '../theme/haptics';
import type { Icon } from '../theme/icon';
import { LoadingIndicator } from './loading_indicator';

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
  <button
    type="button"
    aria-label={label}
    onClick={withOperationHaptic(onTap)}
    className="tap flex size-40 shrink-0 items-center justify-center text-secondary transition-opacity active:opacity-50"
  >
    <Drawing width={iconSize} height={iconSize} />
  </button>
);

export const SearchIconButton = ({ onTap }: { onTap: () => void }) => (
  <ToolbarIconButton icon={SearchIcon} label="搜索" onTap={onTap} iconSize={25} />
);

/** A round button on the page itself, for pages without the usual header. */
export const CircleIconButton = ({ icon: Drawing, label, onTap }: IconButtonProps) => (
  <button
    type="button"
    aria-label={label}
    onClick={withOperationHaptic(onTap)}
    className="tap flex size-38 shrink-0 items-center justify-center rounded-full border bg-surface/94 text-primary transition-opacity active:opacity-50"
  >
    <Drawing className="size-17" />
  </button>
);

/** A dark circle over pictures. */
export const OverlayIconButton = ({
  icon: Drawing,
  label,
  onTap,
  busy = false,
}: IconButtonProps & { busy?: boolean }) => (
  <button
    type="button"
    aria-label={label}
    disabled={busy}
    onClick={withOperationHaptic(onTap, true)}
    className="tap flex size-40 shrink-0 items-center justify-center rounded-full bg-black/54 text-white transition-opacity enabled:active:opacity-60"
  >
    {busy ? <LoadingIndicator className="text-white" dotSize={4} /> : <Drawing className="size-20" />}
  </button>
);
