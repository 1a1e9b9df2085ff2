const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

const escapeHtmlText = (text: string) => text.replace(/[&<>"']/g, (sign) => ENTITIES[sign]!);

const block = (name: string, html: string) => (html ? `<div class="kelvaro-doc-${name}">${html}</div>` : '');

/** The title and time above a document, in the styles of rich content. Empty if both are. */
export const documentHeadHtml = (title: string, time: string): string =>
  block('head', block('title', escapeHtmlText(title)) + block('time', escapeHtmlText(time)));
