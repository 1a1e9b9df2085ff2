import { askHost, onHostCall } from './host_channels';

/** Opens the first of these web addresses that works outside the app. Returns false if none does. */
export async function openUrlExternally(...addresses: string[]): Promise<boolean> {
  for (const address of addresses.flatMap(addressForms)) if (await open(address)) return true;
  return false;
}

/** Opens "tel:", "mailto:" and other apps' schemes with the system, and web addresses in the browser. */
export function openExternalUri(address: string): Promise<boolean> {
  const url = URL.parse(address);
  return url && !/^https?:$/.test(url.protocol) ? open(url.href) : openUrlExternally(address);
}

/** The URLs to try: the address itself, then with http for https or the reverse. Without a scheme, both. */
function addressForms(text: string): string[] {
  const address = text.trim();
  if (!address) return [];
  const [, scheme, rest] = /^(https?:\/\/)(.*)$/is.exec(address) ?? [];
  if (scheme) return [address, `${scheme.length === 8 ? 'http' : 'https'}://${rest}`];
  if (/^[a-z][a-z0-9+.-]*:\/\//i.test(address)) return [address];
  return [`https://${address}`, `http://${address}`];
}

/** Blocked, because they could run foreign scripts on the app's origin. */
const BLOCKED_SCHEMES = ['javascript:', 'data:', 'blob:', 'file:', 'about:', 'vbscript:'];

async function open(address: string): Promise<boolean> {
  const url = URL.parse(address);
  if (!url || BLOCKED_SCHEMES.includes(url.protocol)) return false;
  return (await askHost('kelvaro/links', 'open', { address: url.href })) === true;
}

/** Calls back for every link that opens the app, starting with the one that launched it. */
export function onIncomingLink(listener: (link: string) => void): () => void {
  const { href, pathname, search } = window.location;
  if (search) {
    // A reload must not open the link again.
    window.history.replaceState(window.history.state, '', pathname);
    listener(href);
  }
  return onHostCall('kelvaro/app_links', 'onLink', (link) => {
    listener(String(link));
    return true;
  });
}
