import { type ChangeEvent, type CompositionEvent, useState } from 'react';

type TextField = HTMLInputElement | HTMLTextAreaElement;

export interface TextEntry {
  value: string;
  /** While an input method composes, the unfinished text is reported too, uncut and unfiltered. */
  onChange: (value: string, composing: boolean) => void;
  /** Counted in characters, so a surrogate pair is one. */
  maxLength?: number;
  /** Counts other pieces than characters, such as `visibleCharacters`. */
  split?: SplitText;
  /** Takes out what may not be typed, such as `digitsOnly`. */
  filter?: (text: string) => string;
}

export type SplitText = (text: string) => string[];

const codePoints: SplitText = (text) => [...text];

let graphemes: Intl.Segmenter | undefined;

/** What a reader takes for one character, such as a whole family of emoji. */
export const visibleCharacters: SplitText = (text) => {
  graphemes ??= new Intl.Segmenter('zh');
  return Array.from(graphemes.segment(text), ({ segment }) => segment);
};

export const digitsOnly = (text: string) => text.replace(/\D/g, '');

export const characterCount = (text: string, split = codePoints) => split(text).length;

/** Takes what is too much from in front of the caret, where it has just been typed or pasted. */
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

/** Deleting and undoing may pass through a text that is still too long. */
const addsText = (event: Event) => !/^(delete|history)/.test((event as InputEvent).inputType ?? '');

/**
 * What a controlled field needs to keep its rules without disturbing an input method: until the composition
 * ends the field shows its own text, whatever the owner makes of the reports.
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
