/** For browsers that do not report when they are idle: a new page has usually rendered by then. */
const IDLE_TIMEOUT_MS = 1000;

/** Waits until the browser is idle. Safari cannot tell, so there it is a fixed delay. */
export const whenIdle = () =>
  new Promise<void>((resolve) => {
    if ('requestIdleCallback' in globalThis)
      requestIdleCallback(() => resolve(), { timeout: IDLE_TIMEOUT_MS });
    else setTimeout(resolve, IDLE_TIMEOUT_MS / 2);
  });
