import BlockedIcon from '~icons/ic/round-speaker-notes-off';

interface ChatInputBlockedBarProps {
  text: string;
  /** The chat exists, but the user cannot write at the moment. */
  isRefused?: boolean;
}

/** Replaces the input and explains why the user cannot write. */
export const ChatInputBlockedBar = ({ text, isRefused }: ChatInputBlockedBarProps) => (
  <p className="flex shrink-0 items-center justify-center gap-6 border-t px-16 pt-13 pb-[calc(16px+env(safe-area-inset-bottom,0px))] text-12 font-semibold text-secondary">
    {isRefused && <BlockedIcon className="size-14 shrink-0" />}
    {text}
  </p>
);
