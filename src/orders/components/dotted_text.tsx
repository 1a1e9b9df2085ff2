interface DottedTextProps {
  /** "星陨纪元 · 星海一区 · 练" */
  text: string;
  className?: string;
}

/** Shows parts with dots between them. No line begins or ends with a dot. */
export const DottedText = ({ text, className = '' }: DottedTextProps) => (
  <span className={`block overflow-hidden wrap-anywhere ${className}`}>
    {/* The dot before the first part of each line is clipped. */}
    <span className="-ms-[1.2em] flex flex-wrap">
      {text.split(' · ').map((part, place) => (
        <span key={place} className="relative ps-[1.2em]">
          {place > 0 && <span className="absolute start-0 w-[1.2em] text-center">{' · '}</span>}
          {part}
        </span>
      ))}
    </span>
  </span>
);
