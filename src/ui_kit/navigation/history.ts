import { reaction } from 'mobx';
import { BrowserTrail, type SavedLayer, stackBeforeReload } from './browser_trail';
import { pageNamed } from './page';
import { Layer, stack } from './stack';

/** Only pages come back, and only up to the first layer that cannot: nobody waits for a dialog's answer. */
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
 * From now on the browser's history follows the stack. Pages that stood open above the first one before
 * a reload are opened again, if they were left by the same owner. Gives whether there were any.
 */
export function followHistory(owner: () => string): boolean {
  if (trail) return false;
  const [layer] = stack.open;
  const saved = stackBeforeReload(owner());
  // What stood over the main shell has no place over the login page.
  const [first, ...above] = saved[0]?.page === layer?.page.name ? saved : [];
  // The entries of the pages above it know the first page by the id it had before.
  if (first && layer) layer.id = first.id;
  reopen(above, 'open');
  // A covered page plays no entrance, so it would never arrive by itself.
  for (const layer of stack.open.slice(0, -1)) stack.arrived(layer);
  trail = new BrowserTrail({
    stack: () => stack.saved,
    owner,
    back: (isShown) => {
      const { top } = stack;
      const hasClosed = stack.back() === 'closed';
      // Swiped away at the screen's edge, where the browser moves the pages itself: a second slide would follow.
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

/** Loads the app anew. A step in the history on the way there can crash Chromium. */
export function loadAnew() {
  trail?.end();
  location.reload();
}
