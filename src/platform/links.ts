import { onHostCall } from './host_channels';

/** Opens a web address outside the app; false when no form of it could be opened. */
export function openUrlExternally(address: string): boolean {
  return addressForms(address.trim()).some(open);
}

/** Gives "tel:", "mailto:" and other apps' schemes to the system, and the rest to `openUrlExternally`. */
export function openExternalUri(text: string): boolean {
  const address = text.trim();
  const scheme = URL.parse(address)?.protocol;
  return scheme && !isWebScheme(scheme) ? open(address) : openUrlExternally(address);
}

const isWebScheme = (scheme: string) => scheme === 'http:' || scheme === 'https:';

/** The address under the other web scheme too, and under both when it has none. */
function addressForms(address: string): string[] {
  if (!address) return [];
  const [, scheme, rest] = /^(https?:\/\/)(.*)$/is.exec(address) ?? [];
  if (scheme) return [address, `${scheme.length === 8 ? 'http' : 'https'}://${rest}`];
  if (/^[a-z][a-z0-9+.-]*:\/\//i.test(address)) return [address];
  return [`https://${address}`, `http://${address}`];
}

/** These would run or show foreign content with the rights of the app itself. */
const OWN_PAGE_SCHEMES = ['javascript:', 'data:', 'blob:', 'file:', 'about:', 'vbscript:'];

function open(address: string): boolean {
  const url = URL.parse(address);
  if (!url || OWN_PAGE_SCHEMES.includes(url.protocol)) return false;
  if (!isWebScheme(url.protocol)) {
    window.location.assign(url);
    return true;
  }
  const page = window.open(url, '_blank');
  if (page) page.opener = null;
  return page !== null;
}

/** Hears of every link that opens the app, beginning with the one that launched it. */
export function onIncomingLink(listener: (link: string) => void): () => void {
  const { href, pathname, search } = window.location;
  if (search) {
    // The link counts once: a reload of the page does not open it again.
    window.history.replaceState(window.history.state, '', pathname);
    listener(href);
  }
  return onHostCall('kelvaro/app_links', 'onLink', (link) => {
    listener(String(link));
    return true;
  });
}
