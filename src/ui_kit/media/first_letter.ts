const graphemes = new Intl.Segmenter('zh');

/** The first character as a reader sees it, so that an emoji stays whole. */
export const firstLetter = (name: string, fallback: string): string => {
  const [first] = graphemes.segment(name.trim());
  return first?.segment ?? fallback;
};
