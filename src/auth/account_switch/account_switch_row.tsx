import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import { NetworkImageView } from '@/ui_kit/media/network_image_view';
import { withOperationHaptic } from '@/ui_kit/theme/haptics';
import ChevronIcon from '~icons/ic/round-chevron-right';
import type { StoredAccount } from './stored_account';

interface AccountSwitchRowProps {
  account: StoredAccount;
  current: boolean;
  enabled: boolean;
  onTap: () => void;
}

export const AccountSwitchRow = ({ account, current, enabled, onTap }: AccountSwitchRowProps) => (
  <button
    type="button"
    disabled={!enabled || current}
    onClick={withOperationHaptic(onTap)}
    className="flex w-full items-center gap-12 px-14 py-13 text-start transition-colors enabled:active:bg-accent-tint"
  >
    <AccountPicture account={account} />
    <span className="min-w-0 grow">
      <span className="block truncate text-14 font-bold">{account.name}</span>
      <span className="mt-3 block truncate text-12 text-secondary">{account.subtitle}</span>
    </span>
    {current ? (
      <span className="shrink-0 rounded-full bg-accent-tint px-10 py-4 text-12 font-bold text-accent">
        当前
      </span>
    ) : (
      <ChevronIcon className="size-20 shrink-0 text-tertiary rtl:-scale-x-100" />
    )}
  </button>
);

/** Kept with the account that it shows, not with the one in use. */
const AccountPicture = ({ account: { id, name, avatar } }: { account: StoredAccount }) => (
  <NetworkImageView
    url={avatar}
    namespace="avatar"
    cacheKey={id}
    scope="account"
    accountId={id}
    className="size-44 rounded-full"
    placeholder={<InitialAvatar id={id} name={name} url={undefined} size={44} emptyLetter="用" />}
  />
);
