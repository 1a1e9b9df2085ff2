import { globalCache } from '@/core/storage/cache_store';
import { hexOf } from '@/core/values/keys';
import { isJsonObject, readInt, textOf } from '@/core/values/readers';
import { askHost, type PlatformName } from './host_channels';
import { preferences } from './storage';

/** What the native shell says. A plain browser counts as "android", and the preference lets it run as one of the others. */
export function platformName(): PlatformName {
  const chosen = globalThis.nativeShell?.platform ?? preferences.read('kelvaro.platform');
  return chosen === 'ios' || chosen === 'ohos' ? chosen : 'android';
}

export type AppInfo = { version: string; build: number | undefined };

let appInfo: AppInfo | undefined;

export async function getAppInfo(): Promise<AppInfo> {
  if (appInfo) return appInfo;
  const answer = await askHost('kelvaro/system_settings', 'getAppInfo');
  if (!isJsonObject(answer)) return { version: '', build: undefined };
  appInfo = { version: textOf(answer.version), build: readInt(answer.build, undefined) };
  return appInfo;
}

/** Who made the phone, in small letters; empty where nobody says so. */
export const getDeviceBrand = async () =>
  textOf(await askHost('kelvaro/system_settings', 'getDeviceBrand')).toLowerCase();

let installId: string | undefined;

/** Names this installation to the backend, for as long as the app stays installed. */
export function getPushInstallId(): string {
  installId ??= globalCache.readText('push_install_id');
  if (installId) return installId;
  installId = `pm_${hexOf(crypto.getRandomValues(new Uint8Array(24)))}`;
  globalCache.keep('push_install_id', installId);
  return installId;
}
