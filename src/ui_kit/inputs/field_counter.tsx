/*
 * Renders a count such as 3/20 through `characterCount` and `split`; the limit is only displayed,
 * not enforced here.
 */
import { characterCount, type SplitText } from './text_entry';

interface FieldCounterProps {
  text: string;
  maxLength: number;
  split?: SplitText;
}

export const FieldCounter = ({ text, maxLength, split }: FieldCounterProps) => (
  <span className="mt-4 self-end text-10 text-tertiary tabular-nums">
    {characterCount(text, split)}/{maxLength}
  </span>
);
