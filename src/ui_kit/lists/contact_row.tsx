import type { ReactNode } from 'react';
import ChevronIcon from '~icons/ic/round-chevron-right';
import GroupIcon from '~icons/ic/round-groups';
import { Tappable } from '../basics/tappable';
import { PresenceChip } from '../chips/account_marks';
import { OnlineDot } from '../chips/badges';
import { useHold } from '../gestures';
import { InitialAvatar } from '../media/initial_avatar';

interface ContactRowProps {
  /** The id of the person or group. */
  id: string;
  name: string;
  avatarUrl: string | undefined;
  /** Draws a rounded square instead of a circle, and an icon instead of a missing picture. */
  isGroup?: boolean;
  isOnline?: boolean;
  /** Badges beside the name, such as the role. */
  marks?: ReactNode;
  /** The online status, such as "iPad在线". */
  presence?: string;
  subtitle?: string;
  /** Replaces the arrow. A button has its own action; a mark belongs to the row. */
  trailing?: ReactNode;
  highlighted?: boolean;
  onTap: () => void;
  onHold?: () => void;
}

/** A person or group in a list. */
export function ContactRow({
  id,
  name,
  avatarUrl,
  isGroup,
  isOnline,
  marks,
  presence = '',
  subtitle,
  trailing = <ChevronIcon className="size-20 text-tertiary rtl:-scale-x-100" />,
  highlighted,
  onTap,
  onHold,
}: ContactRowProps) {
  const hold = useHold<HTMLButtonElement>(() => onHold?.());
  return (
    <div
      className={`relative flex items-center gap-12 rounded-16 px-12 transition-colors has-[>button:active]:bg-accent-tint ${highlighted ? 'bg-accent/6' : ''}`}
    >
      <Tappable
        ref={onHold && hold}
        onTap={onTap}
        press="none"
        className="flex min-h-68 min-w-0 flex-1 items-center gap-12 py-10 text-start after:absolute after:inset-0"
      >
        {highlighted && (
          <span className="-me-5 size-7 shrink-0 rounded-full bg-accent shadow-[0_0_8px] shadow-brand/35" />
        )}
        <span className="relative shrink-0">
          <InitialAvatar
            id={id}
            name={name}
            url={avatarUrl}
            icon={isGroup ? GroupIcon : undefined}
            size={48}
            radius={isGroup ? 14 : undefined}
          />
          {isOnline && (
            <span className="absolute -end-1 -bottom-1">
              <OnlineDot />
            </span>
          )}
        </span>
        <span className="@container min-w-0 flex-1">
          <span className="flex items-center gap-x-5 @max-[8rem]:flex-wrap">
            <span className="truncate text-14 font-bold">{name}</span>
            {marks}
            <span className="shrink-0 empty:hidden">
              <PresenceChip status={presence} />
            </span>
          </span>
          {subtitle && <span className="mt-2 block truncate text-11 text-secondary">{subtitle}</span>}
        </span>
      </Tappable>
      <span className="pointer-events-none relative shrink-0 [&_button]:pointer-events-auto">{trailing}</span>
    </div>
  );
}
