import type { ComponentProps, KeyboardEvent } from 'react';
import { type TextEntry, useTextEntry } from './text_entry';

export interface TextInputProps
  extends TextEntry,
    Omit<ComponentProps<'input'>, keyof TextEntry | 'onSubmit' | 'onKeyDown' | 'enterKeyHint'> {
  /** The keyboard's action key: "next" moves to the following field, the others close the keyboard. */
  action?: 'next' | 'done' | 'search';
  onSubmit?: (value: string) => void;
}

/** The unstyled one-line input inside the boxed fields. */
export function TextInput({
  value,
  onChange,
  maxLength,
  filter,
  action = 'done',
  onSubmit,
  className = '',
  ...input
}: TextInputProps) {
  const entry = useTextEntry<HTMLInputElement>({ value, onChange, maxLength, filter });
  const pressAction = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key !== 'Enter' || isEndOfComposition(event)) return;
    event.preventDefault();
    const field = event.currentTarget;
    if (action === 'next') fieldAfter(field)?.focus();
    else field.blur();
    onSubmit?.(field.value);
  };
  return (
    <input
      autoComplete="off"
      autoCapitalize="none"
      {...input}
      {...entry}
      enterKeyHint={action}
      onKeyDown={pressAction}
      className={`min-w-0 flex-1 self-stretch bg-transparent text-ellipsis text-primary caret-accent outline-none placeholder:text-tertiary ${className}`}
    />
  );
}

/** Some browsers mark the Enter that accepts a suggestion only with the legacy key code 229. */
export const isEndOfComposition = ({ nativeEvent }: KeyboardEvent) =>
  nativeEvent.isComposing || nativeEvent.keyCode === 229;

function fieldAfter(field: HTMLElement) {
  const fields = [
    ...document.querySelectorAll<HTMLElement>('input:not([type=file], [type=checkbox]), textarea'),
  ];
  return fields
    .slice(fields.indexOf(field) + 1)
    .find((next) => !next.closest('[inert], [hidden], :disabled'));
}
