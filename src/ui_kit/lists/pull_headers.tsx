import { LoadingView } from '../basics/loading_view';
import type { RefreshMode } from './pull_to_refresh';

interface PullHeaderProps {
  mode: RefreshMode;
  /** Replaces the spinner during the refresh. */
  refreshingText?: string;
  /** The name of the action. */
  action?: string;
}

/** The default header of pull-to-refresh. */
export function PullHeader({ mode, refreshingText, action = '刷新' }: PullHeaderProps) {
  if (mode === 'refreshing' && !refreshingText) return <LoadingView size={28} />;
  const hint = (mode === 'armed' ? '松开' : '下拉') + action;
  return <p className="text-12 font-bold text-tertiary">{mode === 'refreshing' ? refreshingText : hint}</p>;
}

/** The distances for `PullRefreshHeader`: `<PullToRefreshList {...tallPull} … />`. */
export const tallPull = { armAt: 87, holdAt: 71 };

interface PullRefreshHeaderProps {
  mode: RefreshMode;
  /** Lets a page fade the animation out before the list closes. */
  indicatorOpacity?: number;
}

/** A taller header, for pages that begin with a feed. */
export function PullRefreshHeader({ mode, indicatorOpacity = 1 }: PullRefreshHeaderProps) {
  if (mode === 'refreshing') {
    return (
      <div className="transition-opacity duration-200 ease-linear" style={{ opacity: indicatorOpacity }}>
        <LoadingView size={56} />
      </div>
    );
  }
  if (mode === 'pull') return <PullHintLabel text="下拉刷新" />;
  if (mode === 'armed') return <PullHintLabel text="松开刷新" />;
  return null;
}

const PullHintLabel = ({ text }: { text: string }) => (
  <span className="rounded-20 bg-black/32 px-12 py-6 text-11 leading-[1.15] font-semibold tracking-[0.2px] text-white opacity-(--pulled) dark:bg-black/42">
    {text}
  </span>
);
