/** Letters that nothing joins. Nearly all names begin so, and a slow phone needs long to make a segmenter. */
const startsPlainly = /^[\w一-鿿](?=[\w\s一-鿿]|$)/;

let graphemes: Intl.Segmenter | undefined;

/** The first character as a reader sees it, so that an emoji stays whole. */
export function firstLetter(name: string, fallback: string): string {
  const text = name.trim();
  if (startsPlainly.test(text)) return text.charAt(0);
  graphemes ??= new Intl.Segmenter('zh');
  const [first] = graphemes.segment(text);
  return first?.segment ?? fallback;
}
