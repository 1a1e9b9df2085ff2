import { useEffect, useRef, useState } from 'react';
import { TextInput } from '../inputs/text_input';
import { type PageView, page, push } from '../navigation';
import { DialogButton } from '../overlays/dialog_button';
import { SheetFrame } from '../overlays/sheet_frame';

interface ShortTextQuestion {
  title: string;
  /** The person or thing that the text is about. */
  subtitle?: string;
  initialText?: string;
  /** By default the initial text. */
  hint?: string;
  confirmLabel?: string;
  /** In UTF-16 units, like the backend counts these values. */
  maxLength?: number;
}

const TextPromptSheet: PageView<ShortTextQuestion, string> = ({
  title,
  subtitle,
  initialText = '',
  hint = initialText,
  confirmLabel = '确定',
  maxLength = Number.POSITIVE_INFINITY,
  close,
}) => {
  const [text, setText] = useState(initialText);
  const [isTooLong, setIsTooLong] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus({ preventScroll: true }), []);

  const edit = (value: string) => {
    setText(value);
    setIsTooLong(false);
  };
  const submit = () => {
    const answer = text.trim();
    if (answer.length > maxLength) setIsTooLong(true);
    else close(answer);
  };
  return (
    <SheetFrame title={title} subtitle={subtitle}>
      <div className="flex min-h-48 rounded-14 bg-page-background px-14 text-14">
        <TextInput
          ref={field}
          value={text}
          onChange={edit}
          onSubmit={submit}
          placeholder={hint}
          aria-label={title}
        />
      </div>
      {isTooLong && (
        <p role="alert" className="mt-8 text-12 text-danger">
          最多 {maxLength} 个字
        </p>
      )}
      <div className="mt-12 flex">
        <DialogButton label={confirmLabel} tone="brand" onTap={submit} />
      </div>
    </SheetFrame>
  );
};

const textPromptSheet = page(() => TextPromptSheet, 'sheet');

/** Asks for a short value such as a name. The answer is trimmed and may be empty. */
export const askShortText = (question: ShortTextQuestion) => push(textPromptSheet, question);
