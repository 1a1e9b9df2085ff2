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
export async function findLoadFault(address: string, { once = false } = {}): Promise<LoadFault | undefined> {
  if (!navigator.onLine) return 'offline';
  if (!once && (await canBeShown(address))) return undefined;
  if (!(await doesAnswer(new URL('/', address).href))) return 'unreachable';
  return once ? undefined : 'refused';
}

/** Whether a server has anything to say about an address; what, the browser keeps to itself. */
export const doesAnswer = (address: string): Promise<boolean> =>
  fetch(address, { method: 'HEAD', mode: 'no-cors' }).then(
    () => true,
    () => false,
  );

/** Some browsers never tell. Then the page stays in sight. */
const MOST_DOUBT_MS = 8000;

/** Loads the page again in an element that does tell failure. It must be drawn, or it would load nothing. */
const canBeShown = (address: string) =>
  new Promise<boolean>((answer) => {
    const end = (isShown: boolean) => {
      clearTimeout(doubt);
      room.remove();
      answer(isShown);
    };
    const doubt = setTimeout(() => end(true), MOST_DOUBT_MS);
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
