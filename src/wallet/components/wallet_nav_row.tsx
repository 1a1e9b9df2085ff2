import { Tappable } from '@/ui_kit/basics/tappable';
import type { Icon } from '@/ui_kit/theme/icon';
import ChevronIcon from '~icons/ic/round-chevron-right';
import { WalletCard } from './wallet_card';

interface WalletNavRowProps {
  icon: Icon;
  title: string;
  /** How things stand with it. */
  text: string;
  onTap: () => void;
}

/** A card of one line that leads on. */
export const WalletNavRow = ({ icon: Drawing, title, text, onTap }: WalletNavRowProps) => (
  <WalletCard className="overflow-hidden">
    <Tappable onTap={onTap} press="tint" className="flex w-full items-center gap-12 p-16 text-start">
      <span className="flex size-30 shrink-0 items-center justify-center rounded-10 bg-accent-tint text-accent">
        <Drawing className="size-16" />
      </span>
      <span className="shrink-0 text-13 font-bold">{title}</span>
      <span className="min-w-0 flex-1 text-end text-12 text-tertiary">{text}</span>
      <ChevronIcon className="-ms-6 size-18 shrink-0 text-tertiary rtl:-scale-x-100" />
    </Tappable>
  </WalletCard>
);
