import { FieldCounter } from './field_counter';
import { TextInput, type TextInputProps } from './text_input';

interface SingleLineFieldProps extends TextInputProps {
  /** Shows how many of `maxLength` characters are used. */
  counter?: boolean;
}

/** A boxed one-line input for short values. It is highlighted while focused. */
export function SingleLineField({ counter = true, className = '', ...input }: SingleLineFieldProps) {
  const { value, maxLength } = input;
  const isCounted = counter && maxLength !== undefined;
  return (
    <div
      className={`flex flex-col rounded-16 bg-page-background px-14 text-14 inset-ring inset-ring-border transition-shadow duration-160 has-[input:focus]:inset-ring-[1.4px] has-[input:focus]:inset-ring-accent ${isCounted ? 'pb-10' : ''}`}
    >
      <TextInput {...input} className={`${isCounted ? 'pt-14' : 'py-14'} ${className}`} />
      {isCounted && <FieldCounter text={value} maxLength={maxLength} />}
    </div>
  );
}
