import { newRequestId } from '@/core/values/keys';
import { isWebAddress } from '@/core/values/readers';
import { version } from '../../package.json';
import { checkSystemPermission, requestSystemPermissions } from './browser_permissions';
import type { LocalFile } from './files';
import type { HostMethods } from './host_channels';

type Abilities = {
  [Channel in keyof HostMethods]?: {
    [Name in keyof HostMethods[Channel]]?: HostMethods[Channel][Name] extends (
      ...args: infer Args
    ) => infer Answer
      ? (...args: Args) => Answer | Promise<Answer>
      : never;
  };
};

/** The browser's fallbacks for methods that no native shell answers. */
export const browserAbilities: Abilities = {
  'kelvaro/app_badge': { setBadge: ({ count }) => navigator.setAppBadge?.(count) },
  'kelvaro/system_settings': {
    getAppInfo: () => ({ version }),
    openNotificationSettings: askAgainForNotifications,
  },
  'kelvaro/links': { open: ({ address }) => openAddress(address) },
  'kelvaro/file_save': { saveFileToDevice: ({ path, fileName }) => download(path, fileName) },
  'kelvaro/media_save': { saveVideoToGallery: ({ filePath, fileName }) => download(filePath, fileName) },
  'kelvaro/file_open': { openFile: ({ path, fileName }) => showOrDownload(path, fileName) },
  'kelvaro/permissions': {
    check: ({ name }) => checkSystemPermission(name),
    request: ({ names }) => requestSystemPermissions(names),
  },
  // Browsers have no push service of a phone maker. A token of our own still lets the backend know the
  // device.
  'kelvaro/chat_push': {
    register: () => ({ code: 0 }),
    unregister: () => ({ code: 0 }),
    getDeviceToken: () => ({ code: 0, token: pushToken }),
    getDeviceBrand: () => ({ code: 0, brand: 'fcm' }),
    disableForegroundNotices: () => undefined,
    createChannel: () => undefined,
    doForeground: () => undefined,
    doBackground: () => undefined,
  },
};

/** Browsers show their prompt again if the last one was closed, or came without a tap. */
async function askAgainForNotifications(): Promise<boolean> {
  if (!('Notification' in globalThis) || Notification.permission !== 'default') return false;
  return (await Notification.requestPermission()) === 'granted';
}

function openAddress(address: string): boolean {
  if (!isWebAddress(address)) {
    location.assign(address);
    return true;
  }
  const page = window.open(address, '_blank');
  if (page) page.opener = null;
  return page !== null;
}

const pushToken = `browser-${newRequestId()}`;

function download(file: LocalFile, fileName: string): true {
  const link = document.createElement('a');
  link.href = file.address;
  link.download = fileName;
  link.click();
  return true;
}

/**
 * A file's address belongs to the app's own origin, where an HTML or SVG file could read the app's storage.
 * So only types without scripts are shown, and PDF where the browser has a viewer that isolates the
 * document's scripts.
 */
function showOrDownload(file: LocalFile, fileName: string): true {
  const isShown =
    /^(image\/(?!svg)|audio\/|video\/|text\/plain\b)/i.test(file.type) ||
    (file.type === 'application/pdf' && navigator.pdfViewerEnabled);
  if (isShown && window.open(file.address, '_blank')) return true;
  return download(file, fileName);
}
