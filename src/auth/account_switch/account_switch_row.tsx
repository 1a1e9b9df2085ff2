import { Tappable } from '@/ui_kit/basics/tappable';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import ChevronIcon from '~icons/ic/round-chevron-right';
import type { StoredAccount } from './stored_account';

interface AccountSwitchRowProps {
  account: StoredAccount;
  current: boolean;
  enabled: boolean;
  onTap: () => void;
}

export const AccountSwitchRow = ({
  account: { id, name, subtitle, avatar },
  current,
  enabled,
  onTap,
}: AccountSwitchRowProps) => (
  <Tappable
    disabled={!enabled || current}
    onTap={onTap}
    press="tint"
    className="flex w-full items-center gap-12 px-14 py-13 text-start"
  >
    <InitialAvatar id={id} accountId={id} name={name} url={avatar} size={44} emptyLetter="用" />
    <span className="min-w-0 grow">
      <span className="block truncate text-14 font-bold">{name}</span>
      <span className="mt-3 block truncate text-12 text-secondary">{subtitle}</span>
    </span>
    {current ? (
      <span className="shrink-0 rounded-full bg-accent-tint px-10 py-4 text-12 font-bold text-accent">
        当前
      </span>
    ) : (
      <ChevronIcon className="size-20 shrink-0 text-tertiary rtl:-scale-x-100" />
    )}
  </Tappable>
);
