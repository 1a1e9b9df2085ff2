import { characterCount } from './text_entry';

export const FieldCounter = ({ text, maxLength }: { text: string; maxLength: number }) => (
  <span className="mt-4 self-end text-10 text-tertiary tabular-nums">
    {characterCount(text)}/{maxLength}
  </span>
);
