import { requireJsonObject } from '@/core/network';
import { FormatError } from '@/core/values/errors';
import { textOf, textOr } from '@/core/values/readers';
import { platformName } from '@/platform/device';
import { published } from '../published';

export interface LegalContent {
  title: string;
  contentHtml: string;
}

export const legalContent = (pageKey: string, fallbackTitle: string) =>
  published({
    path: '/app/setting/page',
    query: { key: pageKey },
    key: `legal_content_${platformName()}_${pageKey.trim()}`,
    description: '获取协议内容',
    read(data): LegalContent {
      const json = requireJsonObject(data);
      const contentHtml = textOf(json.contentHtml);
      if (!contentHtml) throw new FormatError('协议内容为空');
      return { title: textOr(json.title, fallbackTitle), contentHtml };
    },
  });
