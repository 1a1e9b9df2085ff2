import { addFrame } from './add_frame';

/** Why a page is not to be seen. */
export type LoadFault = 'offline' | 'insecure' | 'unreachable' | 'refused' | 'timeout' | 'download';

/**
 * Whether an address may stand in a frame at all. With the origin of the app a page could reach into the app, and
 * within an encrypted page the browser loads no other ones.
 */
export function faultBeforeLoading(address: string): LoadFault | undefined {
  const url = URL.parse(address);
  if (!url || !/^https?:$/.test(url.protocol) || url.origin === location.origin) return 'refused';
  const isOpen = url.protocol === 'http:' && !/(^|\.)localhost$/.test(url.hostname);
  return isOpen && location.protocol === 'https:' ? 'insecure' : undefined;
}

/**
 * Asks what became of a page that has said nothing: a frame tells the app of failures as if they were pages. With
 * `once` the page is not loaded again, and only a server that does not answer is found out.
 */
export async function findLoadFault(
  address: string,
  { once = false } = {},
): Promise<LoadFault | 'unknown' | undefined> {
  if (!navigator.onLine) return 'offline';
  const fault = once ? 'unknown' : await tryToShow(address);
  return fault && !(await doesAnswer(new URL('/', address).href)) ? 'unreachable' : fault;
}

/** Whether a server has anything to say about an address; what, the browser keeps to itself. */
export const doesAnswer = (address: string): Promise<boolean> =>
  fetch(address, { method: 'HEAD', mode: 'no-cors' }).then(
    () => true,
    () => false,
  );

/** Safari never tells. */
const MOST_DOUBT_MS = 4000;

/** Loads the page again in an element that does tell failure. It must be drawn, or it would load nothing. */
const tryToShow = (address: string) =>
  new Promise<'refused' | 'unknown' | undefined>((answer) => {
    const end = (fault?: 'refused' | 'unknown') => {
      clearTimeout(doubt);
      room.remove();
      answer(fault);
    };
    const doubt = setTimeout(() => end('unknown'), MOST_DOUBT_MS);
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
