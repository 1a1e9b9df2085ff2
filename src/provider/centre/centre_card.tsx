import type { CSSProperties, ReactNode } from 'react';
import { IconTile } from '@/ui_kit/basics/icon_tile';
import { Tappable } from '@/ui_kit/basics/tappable';
import { SwitchTrack } from '@/ui_kit/basics/toggle_switch';
import type { Icon } from '@/ui_kit/theme/icon';
import ChevronIcon from '~icons/ic/round-chevron-right';

/** The style of the cards in a provider's centre. */
export const centreCard =
  'rounded-20 border border-border/50 bg-surface shadow-[0_6px_16px] shadow-brand/5 dark:shadow-none';

/** A card with navigation rows. */
export const CentreSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={`px-6 pt-12 pb-6 ${centreCard}`}>
    <h2 className="px-10 text-12 font-extrabold text-tertiary">{title}</h2>
    {children}
  </section>
);

interface CentreRowProps {
  icon: Icon;
  /** The colour of the icon, its tile and the tags. */
  color: string;
  title: string;
  subtitle?: string;
  /** Replaces the subtitle. The first four are shown. */
  tags?: readonly string[];
  /** Undefined disables the row. */
  onTap?: () => void;
  /** Makes the whole row a switch. */
  isOn?: boolean;
  busy?: boolean;
}

export function CentreRow({ icon, color, title, subtitle, tags = [], onTap, isOn, busy }: CentreRowProps) {
  const isSwitch = isOn !== undefined;
  return (
    <Tappable
      role={isSwitch ? 'switch' : undefined}
      aria-checked={isOn}
      disabled={!onTap || busy}
      onTap={onTap}
      press="tint"
      className={`flex w-full items-center gap-12 rounded-14 p-10 text-start ${onTap ? '' : 'opacity-50'}`}
    >
      <IconTile icon={icon} color={color} size={38} />
      <span className="min-w-0 grow">
        <span className="block text-14 font-extrabold">{title}</span>
        {tags.length > 0 ? (
          <RowTags tags={tags.slice(0, 4)} color={color} />
        ) : (
          subtitle && <span className="mt-3 block truncate text-12 text-secondary">{subtitle}</span>
        )}
      </span>
      {isSwitch ? (
        <SwitchTrack value={isOn} />
      ) : (
        onTap && <ChevronIcon className="size-20 shrink-0 text-tertiary" />
      )}
    </Tappable>
  );
}

const RowTags = ({ tags, color }: { tags: readonly string[]; color: string }) => (
  <span className="mt-4 flex flex-wrap gap-4 text-tone" style={{ '--tone': color } as CSSProperties}>
    {tags.map((tag) => (
      <span key={tag} className="max-w-full truncate rounded-20 bg-(--tone)/12 px-7 py-2 text-10 font-bold">
        {tag}
      </span>
    ))}
  </span>
);
