import { addFrame } from './add_frame';

/** Why a page is not visible. */
export type LoadFault = 'offline' | 'insecure' | 'unreachable' | 'refused' | 'timeout' | 'download';

/**
 * Checks whether an address may be framed at all. A page of the app's own origin could control the app, and an https
 * page cannot load http frames.
 */
export function faultBeforeLoading(address: string): LoadFault | undefined {
  const url = URL.parse(address);
  if (!url || !/^https?:$/.test(url.protocol) || url.origin === location.origin) return 'refused';
  const isOpen = url.protocol === 'http:' && !/(^|\.)localhost$/.test(url.hostname);
  return isOpen && location.protocol === 'https:' ? 'insecure' : undefined;
}

/**
 * Finds out why a page sent no message: a frame fires "load" for failures too. With `once` the page is not loaded
 * again, so only an unreachable server is detected.
 */
export async function findLoadFault(
  address: string,
  { once = false } = {},
): Promise<LoadFault | 'unknown' | undefined> {
  if (!navigator.onLine) return 'offline';
  const fault = once ? 'unknown' : await tryToShow(address);
  return fault && !(await isReachable(new URL('/', address).href)) ? 'unreachable' : fault;
}

/** Whether a server answers at all. The browser hides the answer itself. */
export const isReachable = (address: string): Promise<boolean> =>
  fetch(address, { method: 'HEAD', mode: 'no-cors' }).then(
    () => true,
    () => false,
  );

/** Safari fires neither event. */
const LOAD_TIMEOUT_MS = 4000;

/** Loads the page again in an `<object>`, which does report failures. It must be visible, or it loads nothing. */
const tryToShow = (address: string) =>
  new Promise<'refused' | 'unknown' | undefined>((answer) => {
    const end = (fault?: 'refused' | 'unknown') => {
      clearTimeout(doubt);
      room.remove();
      answer(fault);
    };
    const doubt = setTimeout(() => end('unknown'), LOAD_TIMEOUT_MS);
    const room = addFrame({
      className: 'fixed size-1 opacity-0',
      srcdoc: '<object type="text/html">',
      onload: () =>
        Object.assign(room.contentDocument!.querySelector('object')!, {
          onload: () => end(),
          onerror: () => end('refused'),
          data: address,
        }),
    });
  });
