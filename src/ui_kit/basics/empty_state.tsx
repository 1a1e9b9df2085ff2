import OfflineIcon from '~icons/ic/round-cloud-off';
import RefreshIcon from '~icons/ic/round-refresh';
import type { Icon } from '../theme/icon';
import { Tappable } from './tappable';

interface EmptyStateProps {
  icon: Icon;
  title: string;
  description?: string;
  /** The button needs both a label and an action. */
  actionLabel?: string;
  onAction?: () => void;
  actionIcon?: Icon;
  /** For cards, sheets and short lists. */
  compact?: boolean;
}

const Illustration = ({ icon: Drawing }: { icon: Icon }) => (
  <div className="relative h-80 w-96">
    <div className="absolute top-12 left-8 h-62 w-52 -rotate-[0.18rad] rounded-12 bg-current/10" />
    <div className="absolute top-6 left-20 flex h-68 w-56 items-center justify-center rounded-14 border border-current/25 bg-surface shadow-[0_6px_14px_color-mix(in_srgb,currentColor_15%,transparent)]">
      <Drawing className="size-26" />
    </div>
  </div>
);

const SmallIllustration = ({ icon: Drawing }: { icon: Icon }) => (
  <div className="flex size-44 items-center justify-center rounded-full bg-current/12">
    <Drawing className="size-22" />
  </div>
);

/** The message for an empty list or page, centred in the free space. */
export function EmptyStateView({
  icon,
  title,
  description = '',
  actionLabel,
  onAction,
  actionIcon: ActionIcon,
  compact = false,
}: EmptyStateProps) {
  const text = description.trim();
  return (
    <div
      className={`flex size-full flex-col items-center justify-center text-center ${
        compact ? 'px-24 py-16' : 'grow px-40 pb-60'
      }`}
    >
      <div aria-hidden="true" className="text-accent">
        {compact ? <SmallIllustration icon={icon} /> : <Illustration icon={icon} />}
      </div>
      <div className={compact ? 'mt-10' : 'grounded mt-14'}>
        <p className={`font-black text-primary ${compact ? 'text-[0.84375rem]' : 'text-15'}`}>{title}</p>
        {text && (
          <p
            className={`leading-normal whitespace-pre-line text-secondary ${
              compact ? 'mt-4 line-clamp-3 text-[0.71875rem]' : 'mt-6 line-clamp-5 text-12'
            }`}
          >
            {text}
          </p>
        )}
      </div>
      {actionLabel && onAction && (
        <Tappable
          onTap={onAction}
          className={`tap flex items-center gap-4 rounded-12 bg-accent-tint font-extrabold text-accent ${
            compact ? 'mt-12 px-16 py-7 text-12' : 'mt-16 px-20 py-9 text-[0.78125rem] on-picture:bg-surface'
          }`}
        >
          {ActionIcon && <ActionIcon className="size-14" />}
          {actionLabel}
        </Tappable>
      )}
    </div>
  );
}

interface LoadFailure {
  onRetry?: () => void;
  title?: string;
  message?: string;
  retryLabel?: string;
  compact?: boolean;
}

/** The error state of content that failed to load. */
export function buildLoadFailureView({
  onRetry,
  title = '加载失败',
  message = '网络不稳定或服务暂时不可用',
  retryLabel = '重新加载',
  compact,
}: LoadFailure) {
  return (
    <EmptyStateView
      icon={OfflineIcon}
      title={title}
      description={message}
      actionLabel={retryLabel}
      actionIcon={RefreshIcon}
      onAction={onRetry}
      compact={compact}
    />
  );
}

interface RetryPillProps {
  onRetry: () => void;
  message?: string;
  retryLabel?: string;
}

/** A one-line retry button for a part of the page that failed to load. */
export const RetryPill = ({ onRetry, message = '加载失败', retryLabel = '点击重试' }: RetryPillProps) => (
  <div className="flex justify-center">
    <Tappable
      label={`${message}，${retryLabel}`}
      onTap={onRetry}
      className="tap flex max-w-full items-center gap-6 rounded-full border bg-surface px-14 py-8 text-12 text-secondary"
    >
      <RefreshIcon className="size-14 shrink-0" />
      <span className="truncate">{message}</span>
      <span className="shrink-0 font-extrabold text-accent">{retryLabel}</span>
    </Tappable>
  </div>
);
