import { addFrame } from './add_frame';

/** Why a page is not to be seen. */
export type LoadFault = 'offline' | 'insecure' | 'unreachable' | 'refused' | 'timeout';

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
  try {
    await fetch(new URL('/', address), { method: 'HEAD', mode: 'no-cors' });
    return once ? undefined : 'refused';
  } catch {
    return 'unreachable';
  }
}

/** Loads the page again in an element that does tell failure. It must be drawn, or it would load nothing. */
const canBeShown = (address: string) =>
  new Promise<boolean>((answer) => {
    const end = (isShown: boolean) => {
      room.remove();
      answer(isShown);
    };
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
