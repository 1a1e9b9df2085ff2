import { pages } from '@/app/navigation/pages';
import { parseWebAddress } from '@/core/values/readers';
import { push } from '@/ui_kit/navigation';
import { showWarningToast } from '@/ui_kit/overlays/toasts';

/** Completes a typed link, with "https://" as the default scheme. */
export function normalizeWebLink(text: string): string | undefined {
  const link = text.trim();
  const hasScheme = /^[a-z][a-z\d+.-]*:/i.test(link);
  return parseWebAddress(hasScheme ? link : `https://${link}`)?.href;
}

/** Opens a link in the in-app browser. */
export function openWebLink(link: string) {
  const url = normalizeWebLink(link);
  if (url) push(pages.webContainer, { url });
  else showWarningToast('链接地址无效');
}

/**
 * The key under which the records of a host are stored. IPv6 addresses are not supported: without brackets
 * they look like a host with a port.
 */
export function normalizeHost(host: string): string {
  const [name = '', ...rest] = host
    .trim()
    .toLowerCase()
    .replace(/^www\./, '')
    .split(':');
  return rest.length > 1 || name.startsWith('[') ? '' : name;
}

/** The scheme, host and non-standard port of a URL. */
export const originOf = (address: string) => parseWebAddress(address)?.origin;

/** Whether a restricted mini program may open the address: HTTPS, or any address in the private network. */
export function isAllowedRestrictedAddress(address: string): boolean {
  const url = parseWebAddress(address);
  return url !== undefined && (url.protocol === 'https:' || isPrivateHost(url.hostname));
}

function isPrivateHost(host: string): boolean {
  if (host === 'localhost' || host === '[::1]') return true;
  const bytes = /^(\d+)\.(\d+)\.\d+\.\d+$/.exec(host);
  if (!bytes) return /\.(localhost|local)$/.test(host);
  const [first, second] = [Number(bytes[1]), Number(bytes[2])];
  if (first === 172) return second >= 16 && second <= 31;
  return first === 127 || first === 10 || (first === 192 && second === 168);
}
