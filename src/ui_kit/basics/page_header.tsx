import type { ReactNode } from 'react';
import BackIcon from '~icons/ic/round-arrow-back-ios-new';
import MoreIcon from '~icons/ic/round-more-horiz';
import SearchIcon from '~icons/ic/round-search';
import { back } from '../navigation';
import type { Icon } from '../theme/icon';
import { Tappable } from './tappable';

interface HeaderButtonProps {
  label: string;
  icon: Icon;
  onTap: () => void;
  className?: string;
}

const HeaderButton = ({ label, icon: Drawing, onTap, className = '' }: HeaderButtonProps) => (
  <Tappable
    label={label}
    onTap={onTap}
    className={`flex size-56 shrink-0 items-center justify-center ${className}`}
  >
    <Drawing className="size-20" />
  </Tappable>
);

/** The back button for pages with their own header. It takes the surrounding text colour. */
export const PageBackButton = () => (
  <HeaderButton label="返回" icon={BackIcon} onTap={back} className="rtl:-scale-x-100" />
);

export interface PageHeaderProps {
  title: string;
  subtitle?: string;
  /** Closes the page by default. */
  onBack?: () => void;
  onSearch?: () => void;
  onMore?: () => void;
  /** A text button on the right. It replaces the two icons. */
  actionLabel?: string;
  onAction?: () => void;
  actionDestructive?: boolean;
  /** Replaces the text button with the page's main action. */
  action?: ReactNode;
}

/** The bar at the top of nearly every page, below the phone's status bar. */
export function PageHeader({
  title,
  subtitle = '',
  onBack = back,
  onSearch,
  onMore,
  actionLabel,
  onAction,
  actionDestructive,
  action,
}: PageHeaderProps) {
  const inset = actionLabel ? 'px-[min(5.5rem,30vw)]' : onSearch && onMore ? 'px-108' : 'px-58';
  const secondLine = subtitle.trim();
  return (
    <header className="shrink-0 pt-safe text-primary">
      <div
        className={`relative flex min-h-56 flex-col items-center justify-center gap-2 text-center ${inset}`}
      >
        <HeaderButton
          label="返回"
          icon={BackIcon}
          onTap={onBack}
          className="absolute inset-y-0 start-0 my-auto rtl:-scale-x-100"
        />
        <h1 className="max-w-full truncate text-16 font-black">{title}</h1>
        {secondLine && (
          <p className="max-w-full truncate text-[0.5625rem] leading-[1.3] text-tertiary">{secondLine}</p>
        )}
        {onSearch && (
          <HeaderButton
            label="搜索"
            icon={SearchIcon}
            onTap={onSearch}
            className={`absolute inset-y-0 my-auto ${onMore ? 'end-52' : 'end-0'}`}
          />
        )}
        {onMore && (
          <HeaderButton
            label="更多"
            icon={MoreIcon}
            onTap={onMore}
            className="absolute inset-y-0 end-0 my-auto"
          />
        )}
        {action && <div className="absolute inset-y-0 end-16 flex items-center">{action}</div>}
        {actionLabel && onAction && (
          <Tappable
            onTap={onAction}
            className={`absolute inset-y-0 end-0 w-[min(5rem,30vw)] truncate px-8 text-13 font-extrabold ${
              actionDestructive ? 'text-danger' : 'text-accent'
            }`}
          >
            {actionLabel}
          </Tappable>
        )}
      </div>
    </header>
  );
}
