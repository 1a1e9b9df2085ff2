import { pages } from '@/app/navigation/pages';
import { parseWebAddress } from '@/core/values/readers';
import { push } from '@/ui_kit/navigation';
import { showWarningToast } from '@/ui_kit/overlays/toasts';

/** The whole address of a link that somebody typed, "https://" being understood. */
export function normalizeWebLink(text: string): string | undefined {
  const link = text.trim();
  const hasScheme = /^[a-z][a-z\d+.-]*:/i.test(link);
  return parseWebAddress(hasScheme ? link : `https://${link}`)?.href;
}

/** Opens a tapped link inside the app. */
export function openWebLink(link: string) {
  const url = normalizeWebLink(link);
  if (url) push(pages.webContainer, { url });
  else showWarningToast('链接地址无效');
}

/**
 * The name under which visits and permissions of a host are kept. An IPv6 address has none: without its
 * brackets it could not be told from a host with a port.
 */
export function normalizeHost(host: string): string {
  const [name = '', ...rest] = host
    .trim()
    .toLowerCase()
    .replace(/^www\./, '')
    .split(':');
  return rest.length > 1 || name.startsWith('[') ? '' : name;
}

/** Scheme, host and any unusual port of a web address. */
export const originOf = (address: string) => parseWebAddress(address)?.origin;

/** Whether a mini program with special rights may be there: encrypted, or within the own network. */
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
