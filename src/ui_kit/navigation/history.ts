import { reaction } from 'mobx';
import { BrowserTrail, type SavedLayer, stackBeforeReload } from './browser_trail';
import { Layer } from './layer';
import { pageNamed } from './page';
import { stack } from './stack';

/** Reopens pages up to the first layer that cannot be reopened, such as a dialog whose caller is gone. */
function reopen(saved: SavedLayer[], phase: Layer['phase']) {
  for (const { id, page, params } of saved) {
    const known = pageNamed(page);
    if (!known) return;
    const layer = new Layer(known, params as object, undefined, id);
    layer.phase = phase;
    layer.isReopened = true;
    stack.add(layer);
  }
}

let trail: BrowserTrail | undefined;

/**
 * Starts to keep the browser's history in line with the stack, and reopens the pages that were open above the
 * first one before a reload by the same owner. Returns whether there were any.
 */
export function followHistory(owner: () => string): boolean {
  if (trail) return false;
  const [layer] = stack.open;
  const saved = stackBeforeReload(owner());
  // Pages above the main shell do not belong above the login page.
  const [first, ...above] = saved[0]?.page === layer?.page.name ? saved : [];
  // The history entries above refer to the first page by its former id.
  if (first && layer) layer.id = first.id;
  reopen(above, 'open');
  // Covered pages have no entrance animation, which would otherwise mark them as open.
  for (const layer of stack.open.slice(0, -1)) stack.arrived(layer);
  trail = new BrowserTrail({
    stack: () => stack.saved,
    owner,
    back: (isShown) => {
      const { top } = stack;
      const hasClosed = stack.back() === 'closed';
      // After a swipe at the screen's edge, the browser has already animated the change.
      if (hasClosed && isShown && top) stack.remove(top);
      return hasClosed;
    },
    reopen: (ahead, isShown) => reopen(ahead, isShown ? 'open' : 'entering'),
  });
  reaction(
    () => stack.saved.map((layer) => layer.id).join(),
    () => trail?.follow(),
    { fireImmediately: true },
  );
  return stack.open.length > 1;
}

/** Reloads the app. The history must not change meanwhile: that can crash Chromium. */
export function loadAnew() {
  trail?.end();
  location.reload();
}
