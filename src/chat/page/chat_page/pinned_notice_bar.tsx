import { Tappable } from '@/ui_kit/basics/tappable';
import NoticeIcon from '~icons/ic/round-campaign';
import CloseIcon from '~icons/ic/round-close';

interface PinnedNoticeBarProps {
  text: string;
  onOpen: () => void;
  onDismiss: () => void;
}

/** The group notice, shown below the header. */
export const PinnedNoticeBar = ({ text, onOpen, onDismiss }: PinnedNoticeBarProps) => (
  <div className="mx-12 my-4 flex h-38 animate-appear items-center rounded-12 border bg-surface shadow-card">
    <Tappable onTap={onOpen} className="flex h-full min-w-0 grow items-center gap-8 ps-12 text-start">
      <NoticeIcon className="size-17 shrink-0 text-accent" />
      <span className="truncate text-13">{text.replace(/\s+/g, ' ')}</span>
    </Tappable>
    <Tappable
      label="关闭公告"
      onTap={onDismiss}
      className="tap flex h-38 w-40 shrink-0 items-center justify-center text-tertiary"
    >
      <CloseIcon className="size-16" />
    </Tappable>
  </div>
);
