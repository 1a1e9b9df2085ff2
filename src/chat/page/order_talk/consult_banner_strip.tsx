import { Tappable } from '@/ui_kit/basics/tappable';
import ChevronIcon from '~icons/ic/round-chevron-right';
import StaffIcon from '~icons/ic/round-support-agent';

/** A banner in the chat that opens the offers of customer service. */
export const ConsultBannerStrip = ({ text, onTap }: { text: string; onTap: () => void }) => (
  <Tappable
    onTap={onTap}
    className="flex min-h-44 w-full shrink-0 items-center gap-6 border-t px-16 text-start text-12 font-semibold text-secondary"
  >
    <StaffIcon className="size-14 shrink-0" />
    <span className="min-w-0 grow truncate">{text}</span>
    <ChevronIcon className="size-16 shrink-0" />
  </Tappable>
);
