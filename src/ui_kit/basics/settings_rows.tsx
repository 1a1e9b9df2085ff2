import { Children, type ReactNode } from 'react';
import ChevronIcon from '~icons/ic/round-chevron-right';
import type { Icon } from '../theme/icon';
import { IconTile } from './icon_tile';
import { Tappable } from './tappable';
import { SwitchTrack } from './toggle_switch';

interface GroupCardProps {
  children: ReactNode;
  /** Where the rows' texts start, and so the lines between the rows. */
  textStart?: number;
}

/** The card around the rows of a section. */
export const SettingsGroupCard = ({ children, textStart = 62 }: GroupCardProps) => (
  <div className="overflow-hidden rounded-16 bg-surface">
    {Children.toArray(children).map((row, index) => (
      <div key={index} className="relative">
        {index > 0 && (
          <span className="absolute end-0 top-0 border-t" style={{ insetInlineStart: textStart }} />
        )}
        {row}
      </div>
    ))}
  </div>
);

export const SettingsSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="flex flex-col gap-8">
    <h2 className="text-13 font-semibold text-secondary">{title}</h2>
    <SettingsGroupCard>{children}</SettingsGroupCard>
  </section>
);

interface RowProps {
  icon: Icon;
  /** The colour of the icon. Its tile has a much lighter shade of it. */
  tint: string;
  title: string;
  subtitle?: string;
}

/** For rows with other content than a switch or an arrow. */
export const SETTINGS_ROW = 'flex w-full items-center gap-12 p-14 text-start';

export const SettingsRowText = ({
  icon,
  tint,
  title,
  subtitle,
  titleColor,
}: RowProps & { titleColor?: string }) => (
  <>
    <IconTile icon={icon} color={tint} />
    <span className="min-w-0 grow">
      <span className="block text-14 font-bold" style={{ color: titleColor }}>
        {title}
      </span>
      {subtitle && (
        <span className="mt-3 block text-12 leading-[1.3] text-pretty text-secondary">{subtitle}</span>
      )}
    </span>
  </>
);

const HIGHLIGHTS = {
  warning: 'font-bold text-tone tone-warning',
  success: 'font-bold text-tone tone-success',
};

interface NavRowProps extends RowProps {
  onTap?: () => void;
  titleColor?: string;
  trailingText?: string;
  /** Emphasises the trailing text: something is to be done, or has been. */
  highlight?: keyof typeof HIGHLIGHTS | false;
  chevron?: boolean;
  /** Replaces the arrow, for example with a loading indicator. */
  trailing?: ReactNode;
}

export function SettingsNavRow({
  onTap,
  trailingText,
  highlight,
  chevron = true,
  trailing,
  ...text
}: NavRowProps) {
  const content = (
    <>
      <SettingsRowText {...text} />
      <span className="flex max-w-1/2 shrink-0 items-center gap-4 text-[min(0.75rem,5.2vw)] font-semibold text-secondary">
        {trailingText && (
          <span className={`truncate ${highlight ? HIGHLIGHTS[highlight] : ''}`}>{trailingText}</span>
        )}
        {trailing || (chevron && <ChevronIcon className="size-20 shrink-0 text-tertiary rtl:-scale-x-100" />)}
      </span>
    </>
  );
  if (!onTap) return <div className={SETTINGS_ROW}>{content}</div>;
  return (
    <Tappable
      label={text.title}
      aria-description={[text.subtitle, trailingText].filter(Boolean).join('，')}
      onTap={onTap}
      press="tint"
      className={SETTINGS_ROW}
    >
      {content}
    </Tappable>
  );
}

interface SwitchRowProps extends RowProps {
  value: boolean;
  /** Receives the new value. */
  onChange: (value: boolean) => void;
  enabled?: boolean;
  /** Ignores taps while the change is pending, without looking disabled. */
  busy?: boolean;
}

/** A switch that can be tapped anywhere in its row. */
export const SettingsSwitchRow = ({
  value,
  onChange,
  enabled = true,
  busy = false,
  ...text
}: SwitchRowProps) => (
  <Tappable
    role="switch"
    aria-checked={value}
    disabled={!enabled || busy}
    onTap={() => onChange(!value)}
    press="tint"
    className={SETTINGS_ROW}
  >
    <SettingsRowText {...text} />
    <SwitchTrack value={value} enabled={enabled} />
  </Tappable>
);
