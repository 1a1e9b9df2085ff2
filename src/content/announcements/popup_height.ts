import { htmlToPlainText } from './html_to_plain_text';

/* The metrics of rich content in pixels: line height, character widths and paragraph margin. */
const LINE = 28.8;
const FULL_WIDTH = 16;
const HALF_WIDTH = 9;
const BLOCK_MARGIN = 16;
const PADDING = { sides: 40, ends: 48 };

const count = (html: string, tags: string) => html.match(new RegExp(`<\\s*(${tags})\\b`, 'gi'))?.length ?? 0;

const widthOf = (line: string) =>
  [...line].reduce((sum, sign) => sum + (sign > '\u2e7f' ? FULL_WIDTH : HALF_WIDTH), 0);

/**
 * Estimates the height of a document. The iframe could only measure it after rendering, and the popup would
 * jump.
 */
function estimateHeight(html: string, text: string, width: number, textScale: number): number {
  const lines = text
    .split('\n')
    .reduce((sum, line) => sum + Math.max(1, Math.ceil((widthOf(line) * textScale) / width)), 0);
  const margins = count(html, 'p|h[1-6]|ul|ol|blockquote|pre') + 1;
  const pictures = count(html, 'img');
  return lines * LINE * textScale + margins * BLOCK_MARGIN + pictures * width * 0.6 + PADDING.ends;
}

/** Returns the height of the popup's content on this screen, and whether it has to scroll. */
export function popupContentSize(html: string, screen: { width: number; height: number; textScale: number }) {
  const limit = Math.min(360, 0.42 * screen.height);
  const lowest = Math.min(96, limit);
  const text = htmlToPlainText(html);
  if (!text && !count(html, 'img')) return { height: lowest, overflows: false };
  const estimate = estimateHeight(
    html,
    text,
    Math.min(380, screen.width - 44) - PADDING.sides,
    screen.textScale,
  );
  return { height: Math.min(Math.max(estimate, lowest), limit), overflows: estimate > limit };
}
