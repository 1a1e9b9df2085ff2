/** By then a page that has just opened stands, also where the browser does not say so. */
const LATEST_MS = 1000;

/** Waits until the browser has nothing to draw. Safari cannot tell. */
export const whenIdle = () =>
  new Promise<void>((resolve) => {
    if ('requestIdleCallback' in globalThis) requestIdleCallback(() => resolve(), { timeout: LATEST_MS });
    else setTimeout(resolve, LATEST_MS / 2);
  });
