/*
 * Finds the legal and help texts by key and fills in the address of the running sandbox.
 * `findDocument` returns the title with an HTML fragment, which the app can show itself, and
 * `asWebPage` wraps that result in a complete page for a browser.
 */
import { readFileSync } from 'node:fs';
import { hostOf } from '../mini_programs/web_pages';
import type { World } from '../world';

/**
 * Each key needs a file of the same name in `documents`, otherwise reading it throws.
 */
const titles = new Map(
  Object.entries({
    user_agreement: '用户协议',
    privacy_policy: '隐私政策',
    member_service_agreement: '权益服务协议',
    disclaimer: '免责声明',
    info_collect_list: '信息收集清单',
    info_share_list: '信息共享清单',
    provider_service_agreement: '大神服务协议',
    provider_deposit_rules: '保证金与结算规则',
    help_centre: '帮助中心',
  }),
);

/** Returns a legal document or the help centre, with links to this sandbox. */
export function findDocument(world: World, pageKey: string) {
  // The lookup comes before the key is put into a path, so `../x` ends here as undefined and no
  // file outside the list is read.
  const title = titles.get(pageKey);
  if (!title) return undefined;
  // Read on every call, so an edited text shows without a restart.
  const html = readFileSync(new URL(`./documents/${pageKey}.html`, import.meta.url), 'utf8');
  return { pageKey, title, contentHtml: html.replaceAll('{origin}', hostOf(world, 'documents')) };
}

/** The document as a web page, for use outside the app. */
export const asWebPage = ({ title, contentHtml }: { title: string; contentHtml: string }) => `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>
  :root { color-scheme: light dark }
  body {
    max-width: 680px; margin: auto; padding: 20px; font: 16px/1.7 system-ui, sans-serif;
    color: light-dark(#18182a, #eeeef8); background: light-dark(#f6f7ff, #10111a);
  }
  h1 { font-size: 24px }
  h2 { font-size: 18px }
  details { margin: 10px 0; padding: 0 16px; border-radius: 14px; background: light-dark(#fff, #242638) }
  summary { padding: 12px 0; font-weight: 600 }
  details p { margin: 0; padding-bottom: 14px }
  table { border-collapse: collapse; width: 100% }
  th, td { border: 1px solid #8884; padding: 6px 10px; text-align: left }
  blockquote { margin: 16px 0; padding-left: 12px; border-left: 3px solid #7c6cf5 }
</style>
<h1>${title}</h1>
${contentHtml}`;
