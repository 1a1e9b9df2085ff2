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

/** Whether a server answers at all. The browser hides the answer itself. */
export const isReachable = (address: string): Promise<boolean> =>
  fetch(address, { method: 'HEAD', mode: 'no-cors' }).then(
    () => true,
    () => false,
  );

/** Safari fires neither event. */
const LOAD_TIMEOUT_MS = 4000;

/**
 * Whether a page can be loaded once more. A frame fires "load" for failures too; an `<object>` does not. It must be
 * visible, or it loads nothing. False does not prove that the frame is empty: a link may be valid only once.
 */
export const canLoadAgain = (address: string) =>
  new Promise<boolean>((answer) => {
    const end = (isLoaded: boolean) => {
      clearTimeout(timeout);
      room.remove();
      answer(isLoaded);
    };
    const timeout = setTimeout(() => end(false), LOAD_TIMEOUT_MS);
    const room = addFrame({
      className: 'fixed size-1 opacity-0',
      srcdoc: '<object type="text/html">',
      onload: () =>
        Object.assign(room.contentDocument!.querySelector('object')!, {
          onload: () => end(true),
          onerror: () => end(false),
          data: address,
        }),
    });
  });
