import { newRequestId } from '@/core/values/keys';
import { version } from '../../package.json';
import { checkSystemPermission, requestSystemPermissions } from './browser_permissions';

/** Works only with what its channel's callers send, so every ability names its own arguments. */
// biome-ignore lint/suspicious/noExplicitAny: see above
type Ability = (args: any) => unknown;

/** What a browser does by itself when no native shell answers, by channel and method. */
export const browserAbilities: Record<string, Ability | undefined> = {
  'kelvaro/app_badge.setBadge': ({ count }: { count: number }) => navigator.setAppBadge?.(count),
  'kelvaro/system_settings.getAppInfo': () => ({ version }),
  'kelvaro/file_save.saveFileToDevice': ({ path, fileName }: Download) => download(path, fileName),
  'kelvaro/media_save.saveVideoToGallery': ({ filePath, fileName }: { filePath: string; fileName: string }) =>
    download(filePath, fileName),
  'kelvaro/file_open.openFile': showOrDownload,
  'kelvaro/permissions.check': ({ name }) => checkSystemPermission(name),
  'kelvaro/permissions.request': ({ names }) => requestSystemPermissions(names),

  // No maker's push service reaches a browser. It registers with a token of its own, so that the backend
  // knows the device all the same.
  'kelvaro/chat_push.register': () => ({ code: 0 }),
  'kelvaro/chat_push.unregister': () => ({ code: 0 }),
  'kelvaro/chat_push.getDeviceToken': () => ({ code: 0, token: pushToken }),
  'kelvaro/chat_push.getDeviceBrand': () => ({ code: 0, brand: 'fcm' }),
  'kelvaro/chat_push.disableForegroundNotices': () => undefined,
  'kelvaro/chat_push.createChannel': () => undefined,
  'kelvaro/chat_push.doForeground': () => undefined,
  'kelvaro/chat_push.doBackground': () => undefined,
};

const pushToken = `browser-${newRequestId()}`;

type Download = { path: string; fileName: string };

function download(address: string, fileName: string): true {
  const link = document.createElement('a');
  link.href = address;
  link.download = fileName;
  link.click();
  return true;
}

/**
 * A file's address belongs to the app's own origin: an HTML or SVG file shown from there could read the
 * app's storage. Only types that run no scripts are shown.
 */
function showOrDownload({ path, fileName, type }: Download & { type: string }): true {
  const isHarmless = /^(image\/(?!svg)|audio\/|video\/|text\/plain\b)/i.test(type);
  if (isHarmless && window.open(path, '_blank')) return true;
  return download(path, fileName);
}
