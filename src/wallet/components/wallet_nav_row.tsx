import { IconTile } from '@/ui_kit/basics/icon_tile';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import ChevronIcon from '~icons/ic/round-chevron-right';
import { WalletCard } from './wallet_card';

interface WalletNavRowProps {
  icon: Icon;
  title: string;
  /** The current state. */
  text: string;
  onTap: () => void;
}

/** A card with a single row that opens another page. */
export const WalletNavRow = ({ icon, title, text, onTap }: WalletNavRowProps) => (
  <WalletCard className="overflow-hidden">
    <Tappable onTap={onTap} press="tint" className="flex w-full items-center gap-12 p-16 text-start">
      <IconTile icon={icon} color="var(--color-accent)" size={30} />
      <span className="shrink-0 text-13 font-bold">{title}</span>
      <span className="min-w-0 flex-1 text-end text-12 text-tertiary">{text}</span>
      <ChevronIcon className="-ms-6 size-18 shrink-0 text-tertiary rtl:-scale-x-100" />
    </Tappable>
  </WalletCard>
);
