import { globalCache } from '@/core/storage/cache_store';
import { hexOf } from '@/core/values/keys';
import { isJsonObject, readInt, textOf } from '@/core/values/readers';
import { askHost, type PlatformName } from './host_channels';
import { preferences } from './storage';

/** The shell's platform. A plain browser counts as "android" unless a preference overrides it. */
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

/** The phone's maker in lower case, "" if unknown. */
export const getDeviceBrand = async () =>
  textOf(await askHost('kelvaro/system_settings', 'getDeviceBrand')).toLowerCase();

let installId: string | undefined;

/** An id for this installation, which the backend uses for push messages. */
export function getPushInstallId(): string {
  installId ??= globalCache.readText('push_install_id');
  if (installId) return installId;
  installId = `pm_${hexOf(crypto.getRandomValues(new Uint8Array(24)))}`;
  globalCache.keep('push_install_id', installId);
  return installId;
}
