/*
 * Offers actions for the current page in a sheet. A tap closes the sheet with the chosen function
 * as its result, so the action runs only after the sheet has given its answer, and the page loses
 * the focus a moment later.
 */
import { Tappable } from '@/ui_kit/basics/tappable';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import CopyIcon from '~icons/ic/round-content-copy';
import OpenIcon from '~icons/ic/round-open-in-browser';
import RefreshIcon from '~icons/ic/round-refresh';
import type { WebContainerScreen } from './web_container_screen';

/** The browser restores the focus shortly after the sheet closes. Only then can it be taken from the page. */
const FOCUS_DELAY_MS = 60;

/** Shows the menu for the current page. */
export async function showPageActions(screen: WebContainerScreen) {
  // The functions are passed on without their objects. `reload` belongs to the tab that is current
  // when the menu opens.
  const actions = [
    { label: '浏览器打开', icon: OpenIcon, run: screen.openInBrowser },
    { label: '复制链接', icon: CopyIcon, run: screen.copyAddress },
    { label: '刷新', icon: RefreshIcon, run: screen.current.reload },
  ];
  const run = await showContentSheet<() => void>({
    title: screen.title,
    body: (close) => (
      <div className="flex pb-4">
        {actions.map(({ label, icon: Drawing, run }) => (
          <Tappable
            key={label}
            onTap={() => close(run)}
            press="shrink"
            className="flex flex-1 flex-col items-center gap-8 text-12 font-bold text-secondary"
          >
            <span className="flex size-46 items-center justify-center rounded-14 bg-accent-tint text-accent">
              <Drawing className="size-22" />
            </span>
            {label}
          </Tappable>
        ))}
      </div>
    ),
  });
  run?.();
  // Scheduled even if no action was chosen. It uses the tab that is current by now, which an
  // action may have changed.
  screen.scope.timer(FOCUS_DELAY_MS, screen.current.channel.blur);
}
