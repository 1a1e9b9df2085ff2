import { FieldCounter } from './field_counter';
import { TextInput, type TextInputProps } from './text_input';

interface SingleLineFieldProps extends TextInputProps {
  /** Shows how much of `maxLength` is used; numbers of a fixed length need no such sign. */
  counter?: boolean;
}

/** The boxed one-line input for short form values; its edge lights up while it has the focus. */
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
