interface KeywordHighlightTextProps {
  text: string;
  keyword: string;
  className?: string;
}

/** A text with all occurrences of the keyword highlighted. */
export const KeywordHighlightText = ({ text, keyword, className = '' }: KeywordHighlightTextProps) => (
  <span className={`line-clamp-4 wrap-anywhere ${className}`}>
    {splitByKeyword(text, keyword.trim()).map((run, index) =>
      index % 2 ? (
        <mark key={index} className="bg-transparent font-extrabold text-accent">
          {run}
        </mark>
      ) : (
        run
      ),
    )}
  </span>
);

/** Splits the text. Every second part is an occurrence of the keyword. */
function splitByKeyword(text: string, keyword: string): string[] {
  if (!keyword) return [text];
  const literal = keyword.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  return text.split(new RegExp(`(${literal})`, 'gi'));
}
