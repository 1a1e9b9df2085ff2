interface KeywordHighlightTextProps {
  text: string;
  keyword: string;
  className?: string;
}

/** A found text in which every place that holds the keyword stands out. */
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

/** Every second run is the keyword, in its own letter case. */
function splitByKeyword(text: string, keyword: string): string[] {
  if (!keyword) return [text];
  const literal = keyword.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  return text.split(new RegExp(`(${literal})`, 'gi'));
}
