import type { ReactNode } from 'react';
import { SettingsGroupCard, SettingsSectionHeader } from '@/ui_kit/basics/settings_rows';
import { withOperationHaptic } from '@/ui_kit/theme/haptics';
import type { Icon } from '@/ui_kit/theme/icon';
import ChevronIcon from '~icons/ic/round-chevron-right';
import PrivacyIcon from '~icons/ic/round-privacy-tip';

/** A titled card around some `SecurityRow`s. */
export const SecuritySection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="flex flex-col gap-8">
    <SettingsSectionHeader>{title}</SettingsSectionHeader>
    <SettingsGroupCard>{children}</SettingsGroupCard>
  </section>
);

interface SecurityRowProps {
  icon: Icon;
  /** The colour of the icon and, much lighter, of the tile behind it. */
  tint: string;
  title: string;
  subtitle: string;
  status?: string;
  /** The status asks for something to be done. */
  highlighted?: boolean;
  onTap: () => void;
}

export const SecurityRow = ({
  icon: Drawing,
  tint,
  title,
  subtitle,
  status,
  highlighted,
  onTap,
}: SecurityRowProps) => (
  <button
    type="button"
    onClick={withOperationHaptic(onTap)}
    className="flex w-full items-center gap-12 p-14 text-start transition-colors active:bg-accent-tint"
  >
    <span
      className="flex size-36 shrink-0 items-center justify-center rounded-[11px] bg-current/12 dark:bg-current/20"
      style={{ color: tint }}
    >
      <Drawing className="size-20" />
    </span>
    <span className="min-w-0 grow">
      <span className="block text-14 font-bold">{title}</span>
      <span className="mt-3 block truncate text-12 leading-[1.3] text-tertiary">{subtitle}</span>
    </span>
    {status && (
      <span className={`shrink-0 text-12 ${highlighted ? 'font-bold text-warning' : 'text-tertiary'}`}>
        {status}
      </span>
    )}
    <ChevronIcon className="-ms-8 size-20 shrink-0 text-tertiary rtl:-scale-x-100" />
  </button>
);

export const SafetyNotice = () => (
  <p className="flex gap-8 rounded-12 bg-accent-tint p-12 text-12 text-secondary">
    <PrivacyIcon className="size-18 shrink-0 text-accent" />
    平台工作人员不会向你索要验证码、登录密码或资金密码，请勿透露给任何人。
  </p>
);
