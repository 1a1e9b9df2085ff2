import { callApi, requireJsonObject } from '@/core/network';
import { globalCache } from '@/core/storage/cache_store';
import { FormatError } from '@/core/values/errors';
import { type JsonObject, textOf, textOr } from '@/core/values/readers';
import { platformName } from '@/platform/device';

/** A legal document as the platform publishes it: HTML under a heading. */
export interface LegalContent {
  pageKey: string;
  title: string;
  contentHtml: string;
}

const DAY = 86_400_000;

function readLegalContent(json: JsonObject, fallbackTitle: string): LegalContent {
  const contentHtml = textOf(json.contentHtml);
  if (!contentHtml) throw new FormatError('协议内容为空');
  return { pageKey: textOf(json.pageKey), title: textOr(json.title, fallbackTitle), contentHtml };
}

/** The platforms have texts of their own. */
const cacheKey = (pageKey: string) => `legal_content_${platformName()}_${pageKey.trim()}`;

export function cachedLegalContent(pageKey: string, fallbackTitle: string): LegalContent | undefined {
  try {
    return readLegalContent(requireJsonObject(globalCache.read(cacheKey(pageKey))), fallbackTitle);
  } catch {
    return undefined;
  }
}

export async function fetchLegalContent(pageKey: string, fallbackTitle: string): Promise<LegalContent> {
  const json = await callApi('GET', '/app/setting/page', '获取协议内容', {
    query: { key: pageKey, platform: platformName() },
    withAuth: false,
    read: requireJsonObject,
  });
  const content = readLegalContent(json, fallbackTitle);
  globalCache.keep(cacheKey(pageKey), content, DAY);
  return content;
}
