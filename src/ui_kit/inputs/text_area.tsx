import type { ComponentProps } from 'react';
import { FieldCounter } from './field_counter';
import { type TextEntry, useTextEntry } from './text_entry';

interface TextAreaProps extends TextEntry, Omit<ComponentProps<'textarea'>, keyof TextEntry | 'rows'> {
  maxLength: number;
  minLines: number;
  maxLines: number;
  /** Shows how many of `maxLength` characters are used. */
  counter?: boolean;
}

const lines = (count: number) => `calc(${count} * 1lh)`;

/** A boxed input for longer text. It grows from `minLines` to `maxLines` and then scrolls. */
export function TextArea({
  value,
  onChange,
  maxLength,
  filter,
  split,
  minLines,
  maxLines,
  counter = true,
  className = '',
  ...area
}: TextAreaProps) {
  const entry = useTextEntry<HTMLTextAreaElement>({ value, onChange, maxLength, filter, split });
  return (
    <div className={`flex flex-col rounded-16 border bg-page-background p-14 text-14 ${className}`}>
      <div className="grid leading-[1.55] *:[grid-area:1/1]">
        {/* An invisible copy of the text, which gives the field its height. */}
        <div
          aria-hidden
          className="invisible overflow-hidden whitespace-pre-wrap wrap-anywhere"
          style={{ minHeight: lines(minLines), maxHeight: lines(maxLines) }}
        >
          {`${entry.value}\u200b`}
        </div>
        <textarea
          {...area}
          {...entry}
          rows={1}
          className="no-scrollbar size-full resize-none bg-transparent text-primary wrap-anywhere caret-accent outline-none placeholder:text-tertiary"
        />
      </div>
      {counter && <FieldCounter text={value} maxLength={maxLength} split={split} />}
    </div>
  );
}
