import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import AllReadIcon from '~icons/ic/round-done-all';
import { resolveDisplayName } from './post_card/author';
import type { UnreadAuthors } from './unread_authors';

interface StripItemProps {
  label: string;
  onTap: () => void;
  children: ReactNode;
}

const StripItem = ({ label, onTap, children }: StripItemProps) => (
  <Tappable onTap={onTap} className="flex w-56 shrink-0 flex-col items-center gap-6 text-secondary">
    <span className="relative">{children}</span>
    <span className="line-clamp-2 h-[2.4em] w-full text-10 leading-[1.2] text-ellipsis">{label}</span>
  </Tappable>
);

/** Followed users with unread moments. */
export const UnreadAuthorsStrip = observer(({ authors }: { authors: UnreadAuthors }) => {
  const { shown, hasNews, open, markAllRead } = authors;
  if (!shown) {
    return (
      <div className="flex h-[calc(56px+1.5rem)] items-center justify-center">
        <LoadingIndicator />
      </div>
    );
  }
  if (!shown.length) return null;
  return (
    <div className="no-scrollbar flex gap-4 overflow-x-auto px-12 pb-10">
      {shown.map((author) => {
        const { userId, avatarUrl } = author;
        const name = resolveDisplayName(userId, author.name) || '用户';
        return (
          <StripItem key={userId} label={name} onTap={() => open(author)}>
            <InitialAvatar id={userId} name={name} url={avatarUrl} size={36} />
            {hasNews(author) && (
              <span
                data-testid={`community-unread-dot-${userId}`}
                className="absolute -end-2 -top-1 size-12 rounded-full border-2 border-page-background bg-[#f43f5e]"
              />
            )}
          </StripItem>
        );
      })}
      <StripItem label="全部已读" onTap={markAllRead}>
        <span className="flex size-36 items-center justify-center rounded-full bg-accent-tint text-accent">
          <AllReadIcon className="size-18" />
        </span>
      </StripItem>
    </div>
  );
});
