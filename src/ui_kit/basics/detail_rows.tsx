import type { ReactNode } from 'react';
import ChevronIcon from '~icons/ic/round-chevron-right';
import type { Icon } from '../theme/icon';
import { SettingsGroupCard } from './settings_rows';
import { Tappable } from './tappable';
import { SwitchTrack } from './toggle_switch';

/** The card around the rows of this file. */
export const SectionCard = ({ children }: { children: ReactNode }) => (
  <SettingsGroupCard textStart={45}>{children}</SettingsGroupCard>
);

const ROW = 'flex w-full items-center gap-11 px-15 py-14 text-start text-14';

interface InfoRowProps {
  icon: Icon;
  label: string;
  /** "未知" if empty. */
  value: ReactNode;
}

/** A read-only row about a person or group. */
export const InfoRow = ({ icon: Drawing, label, value }: InfoRowProps) => (
  <div className={ROW}>
    <Drawing className="size-19 shrink-0 text-tertiary" />
    <span className="shrink-0 text-secondary">{label}</span>
    <span className="min-w-0 grow text-end wrap-anywhere">{value || '未知'}</span>
  </div>
);

interface SettingsRowProps {
  icon: Icon;
  label: string;
  onTap: () => void;
  /** The current value. */
  value?: ReactNode;
  /** Marks a value that needs the user's attention. */
  highlighted?: boolean;
  destructive?: boolean;
}

/** A row that opens or changes a setting of a person or group. */
export const SettingsRow = ({
  icon: Drawing,
  label,
  onTap,
  value,
  highlighted,
  destructive,
}: SettingsRowProps) => (
  <Tappable onTap={onTap} press="tint" className={`${ROW} ${destructive ? 'text-danger' : ''}`}>
    <Drawing className={`size-19 shrink-0 ${destructive ? '' : 'text-accent'}`} />
    <span className="min-w-0 grow">{label}</span>
    <span
      className={`flex max-w-150 min-w-0 items-center gap-6 text-13 ${highlighted ? 'font-bold text-danger' : 'text-secondary'}`}
    >
      <span className="truncate">{value}</span>
      <ChevronIcon className="size-20 shrink-0 text-tertiary rtl:-scale-x-100" />
    </span>
  </Tappable>
);

interface SwitchRowProps {
  icon: Icon;
  label: string;
  value: boolean;
  onTap: () => void;
  /** Ignores taps while the change is pending, without looking disabled. */
  busy?: boolean;
}

/** A switch for a setting of a person or group. */
export const SwitchRow = ({ icon: Drawing, label, value, onTap, busy }: SwitchRowProps) => (
  <Tappable role="switch" aria-checked={value} disabled={busy} onTap={onTap} press="tint" className={ROW}>
    <Drawing className="size-19 shrink-0 text-accent" />
    <span className="min-w-0 grow">{label}</span>
    <span className="-my-4 flex">
      <SwitchTrack value={value} />
    </span>
  </Tappable>
);
