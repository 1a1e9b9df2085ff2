import { type ChangeEvent, type CompositionEvent, useState } from 'react';

type TextField = HTMLInputElement | HTMLTextAreaElement;

export interface TextEntry {
  value: string;
  /** Also called during a composition, with the text neither filtered nor shortened. */
  onChange: (value: string, composing: boolean) => void;
  /** In characters, so a surrogate pair counts as one. */
  maxLength?: number;
  /** Counts other units than characters, such as `visibleCharacters`. */
  split?: SplitText;
  /** Removes characters that are not allowed, for example with `digitsOnly`. */
  filter?: (text: string) => string;
}

export type SplitText = (text: string) => string[];

const codePoints: SplitText = (text) => [...text];

let graphemes: Intl.Segmenter | undefined;

/** Splits a text as readers see it, with a combined emoji as one character. */
export const visibleCharacters: SplitText = (text) => {
  graphemes ??= new Intl.Segmenter('zh');
  return Array.from(graphemes.segment(text), ({ segment }) => segment);
};

export const digitsOnly = (text: string) => text.replace(/\D/g, '');

export const characterCount = (text: string, split = codePoints) => split(text).length;

/** Removes excess characters before the caret, where they were typed or pasted. */
export function cutAtCaret(text: string, caret: number, maxLength: number, split = codePoints) {
  const before = split(text.slice(0, caret));
  const after = text.slice(caret);
  const excess = before.length + characterCount(after, split) - maxLength;
  if (excess <= 0) return { text, caret };
  const kept = before.slice(0, Math.max(0, before.length - excess)).join('');
  return { text: kept + after, caret: kept.length };
}

function enforce(field: TextField, { maxLength = Number.POSITIVE_INFINITY, filter, split }: TextEntry) {
  const caret = field.selectionStart ?? field.value.length;
  const allowed = filter ? filter(field.value) : field.value;
  const allowedCaret = filter ? Math.min(filter(field.value.slice(0, caret)).length, allowed.length) : caret;
  const fitted = cutAtCaret(allowed, allowedCaret, maxLength, split);
  if (fitted.text === field.value) return;
  field.value = fitted.text;
  field.setSelectionRange(fitted.caret, fitted.caret);
}

/** While deleting or undoing, the text may still be too long. */
const addsText = (event: Event) => !/^(delete|history)/.test((event as InputEvent).inputType ?? '');

/**
 * Applies the rules of a controlled field without disturbing input methods: during a composition the field
 * shows its own text, even if the owner changes the value.
 */
export function useTextEntry<Field extends TextField>(entry: TextEntry) {
  const [composed, setComposed] = useState<string>();
  const settle = (field: Field) => {
    enforce(field, entry);
    entry.onChange(field.value, false);
  };
  return {
    value: composed ?? entry.value,
    onChange: ({ currentTarget: field, nativeEvent }: ChangeEvent<Field>) => {
      if ((nativeEvent as InputEvent).isComposing) {
        setComposed(field.value);
        return entry.onChange(field.value, true);
      }
      if (addsText(nativeEvent)) return settle(field);
      entry.onChange(field.value, false);
    },
    onCompositionEnd: ({ currentTarget: field }: CompositionEvent<Field>) => {
      setComposed(undefined);
      settle(field);
    },
  };
}
