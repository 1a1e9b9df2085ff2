import { callApi, requireJsonObject } from '@/core/network';
import { globalCache } from '@/core/storage/cache_store';
import { readTexts } from '@/core/values/list_readers';
import { isWebAddress, type JsonObject, readFlag, readInt, textsIn } from '@/core/values/readers';
import { type AppInfo, getAppInfo, platformName } from '@/platform/device';

export interface UpdateCheckResult {
  hasUpdate: boolean;
  /** Older versions no longer work. */
  forceUpdate: boolean;
  latestVersion: string;
  latestBuild: number | undefined;
  updateUrl: string;
  changelogHtml: string;
  fallbackUrls: readonly string[];
}

export const readUpdateCheckResult = (json: JsonObject): UpdateCheckResult => ({
  hasUpdate: readFlag(json.hasUpdate),
  forceUpdate: readFlag(json.forceUpdate),
  ...textsIn(json, 'latestVersion', 'updateUrl', 'changelogHtml'),
  latestBuild: readInt(json.latestBuild, undefined),
  fallbackUrls: readTexts(json.fallbackUrls),
});

export async function fetchUpdateInfo(): Promise<UpdateCheckResult> {
  const { version, build } = await getAppInfo();
  return callApi('GET', '/app/setting/checkUpdate', '检查更新', {
    query: { platform: platformName(), version: version || undefined, build },
    read: (data) => readUpdateCheckResult(requireJsonObject(data)),
  });
}

/** The URLs of the update, the best first. */
export const addressesOf = ({ updateUrl, fallbackUrls }: UpdateCheckResult) => [
  ...new Set([updateUrl, ...fallbackUrls].filter(Boolean)),
];

export const webAddressOf = (result: UpdateCheckResult) => addressesOf(result).find(isWebAddress);

/** The update blocks the app. Never without a URL, or users would be locked out. */
export const isBlocking = (result: UpdateCheckResult) => result.forceUpdate && addressesOf(result).length > 0;

const withBuild = (version: string, build: number | undefined) =>
  [version.trim(), build].filter((part) => part !== '' && part !== undefined).join('-');

export const appVersionLabel = ({ version, build }: AppInfo) => withBuild(version, build) || '未知';

export const latestVersionTitle = ({ latestVersion, latestBuild }: UpdateCheckResult) =>
  latestVersion ? withBuild(latestVersion, latestBuild) : '最新版本';

const DAY = 86_400_000;

/** Per version, so that the next one is offered at once. */
const restKey = ({ latestVersion, latestBuild }: UpdateCheckResult) =>
  `update_cooldown_${platformName()}_${latestVersion.replace(/[^\w-]/g, '_')}_${latestBuild ?? 0}`;

export const remindTomorrow = (result: UpdateCheckResult) =>
  globalCache.keep(restKey(result), Date.now() + DAY, DAY);

export const isSnoozed = (result: UpdateCheckResult) =>
  readInt(globalCache.read(restKey(result)), 0) > Date.now();
