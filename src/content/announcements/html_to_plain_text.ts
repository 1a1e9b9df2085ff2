const ENTITIES: [string, string][] = [
  ['&nbsp;', ' '],
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&quot;', '"'],
  ['&#39;', "'"],
  // Must come last, or "&amp;lt;" would become "<".
  ['&amp;', '&'],
];

/** Converts HTML to plain text with line breaks, for copying and measuring. */
export function htmlToPlainText(html: string): string {
  const tagless = html
    .replace(/<\s*br\s*\/?\s*>/gi, '\n')
    .replace(/<\/\s*(p|div|li|h[1-6]|tr|blockquote|pre)\s*>/gi, '\n')
    .replace(/<\s*li[^>]*>/gi, '· ')
    .replace(/<[^>]*>/g, '');
  const text = ENTITIES.reduce((done, [entity, sign]) => done.replaceAll(entity, sign), tagless);
  const lines = text.split('\n').map((line) => line.trim());
  return lines
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}
