import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { WebDocument } from '@/platform/web_frame/web_document';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import { DeferredContent } from '@/ui_kit/motion/deferred_content';
import { SkeletonBlock } from '@/ui_kit/motion/skeleton_block';
import { type AppPalette, appPalette } from '@/ui_kit/theme/palette';
import { textScale } from '@/ui_kit/theme/screen_measures';

interface RichContent {
  bodyHtml: string;
  /** Shown above the body. Scrolls with it. */
  headerHtml?: string;
  hideScrollbars?: boolean;
  /** Free space at the end, for elements that cover the bottom of the screen. */
  bottomInset?: number;
  transparentBackground?: boolean;
}

interface RichContentViewProps extends RichContent {
  title: string;
  onOpenLink: (address: string) => void;
}

/** HTML content written by the platform's editors, in the colours of the app. */
export const RichContentView = observer(({ title, onOpenLink, ...content }: RichContentViewProps) => {
  const [isLoaded, setIsLoaded] = useState(false);
  const html = buildRichContentDocument(content, appPalette());
  const cover = (
    <div className={`absolute inset-0 ${content.transparentBackground ? '' : 'bg-page-background'}`}>
      <LoadingView size={62} />
    </div>
  );
  return (
    <div className="relative size-full">
      <DeferredContent placeholder={cover}>
        <WebDocument html={html} title={title} onOpenLink={onOpenLink} onLoaded={() => setIsLoaded(true)} />
        {!isLoaded && cover}
      </DeferredContent>
    </div>
  );
});

/** The placeholder while a document loads. */
export const RichContentSkeleton = () => (
  <div role="status" aria-label="加载中" className="px-20 pt-18">
    <SkeletonBlock className="h-14 rounded-4" />
    <SkeletonBlock className="mt-10 h-14 rounded-4" />
    <SkeletonBlock className="mt-10 h-14 w-240 rounded-4" />
    <SkeletonBlock className="mt-22 h-14 rounded-4" />
    <SkeletonBlock className="mt-10 h-14 w-180 rounded-4" />
  </div>
);

function buildRichContentDocument(
  {
    bodyHtml,
    headerHtml = '',
    hideScrollbars = false,
    bottomInset = 0,
    transparentBackground = false,
  }: RichContent,
  { pageBackground, textPrimary, textSecondary, accent }: AppPalette,
): string {
  const background = transparentBackground ? 'transparent' : pageBackground;
  return `<!doctype html>
<html lang="zh-CN"><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1">
<style>
html { font-size: ${16 * textScale()}px }
html, body { margin: 0; padding: 0; background: ${background}; color: ${textPrimary} }
body { font-family: -apple-system, BlinkMacSystemFont, "Segoe UI", Roboto, "PingFang SC", "Hiragino Sans GB", "Microsoft YaHei", sans-serif; font-size: 1rem; line-height: 1.8; overflow-wrap: anywhere }
.kelvaro-content { padding: 16px 20px ${bottomInset + 32}px }
${hideScrollbars ? '::-webkit-scrollbar { width: 0; height: 0 }' : ''}
/* Editors use all six levels, so none may be smaller than the text. */
h1, h2, h3, h4, h5, h6 { color: ${textPrimary}; line-height: 1.35; margin: 18px 0 10px }
h1 { font-size: 1.375rem } h2 { font-size: 1.25rem } h3 { font-size: 1.125rem }
h4 { font-size: 1.0625rem } h5 { font-size: 1.03125rem } h6 { font-size: 1rem }
p, li { color: ${textSecondary} }
strong, b { color: ${textPrimary} }
img, video { max-width: 100%; height: auto; border-radius: 12px }
a { color: ${accent}; text-decoration: none; font-weight: 700 }
.kelvaro-doc-title { font-size: 1.25rem; font-weight: 900; line-height: 1.35; color: ${textPrimary}; margin: 2px 0 8px }
.kelvaro-doc-time { font-size: 0.78125rem; color: ${textSecondary}; margin: 0 0 12px }
.kelvaro-doc-head { padding-bottom: 12px; border-bottom: 1px solid rgba(128,128,128,.22); margin-bottom: 14px }
table { width: 100%; border-collapse: collapse }
th, td { border: 1px solid rgba(128,128,128,.22); padding: 8px }
pre, code { font-family: ui-monospace, SFMono-Regular, Menlo, Consolas, "Courier New", monospace; background: rgba(128,128,128,.10); border-radius: 6px }
pre { padding: 10px 12px; overflow-x: auto }
code { padding: 1px 5px }
hr { border: 0; border-top: 1px solid rgba(128,128,128,.22); margin: 16px 0 }
blockquote { margin: 12px 0; padding: 10px 12px; border-left: 3px solid ${accent}; background: rgba(128,128,128,.08); border-radius: 8px }
</style></head>
<body><div class="kelvaro-content">${headerHtml}${bodyHtml}</div></body>
</html>
`;
}
