import {
  type ComponentProps,
  type Ref,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import { type Draft, EmojiEditor, type EmojiEditorOptions } from './emoji_editor';
import { emojiPicture } from './emoji_set';
import { pack, splitPacked } from './packed_text';
import './emoji_field.css';

interface EmojiFieldProps
  extends EmojiEditorOptions,
    Pick<ComponentProps<'textarea'>, 'placeholder' | 'onFocus' | 'onBlur' | 'tabIndex'> {
  draft: Draft;
  /** The text area, for example to focus it. */
  ref?: Ref<HTMLTextAreaElement>;
}

/**
 * The chat input. It is a plain text area, so the browser handles the caret, selection, undo and input
 * methods. Each emoji is one blank character in it, and a layer above draws the pictures. Give it a different
 * `key` for each conversation, or undo would restore text from another one.
 */
export function EmojiField({
  draft,
  placeholder,
  onFocus,
  onBlur,
  tabIndex,
  ref,
  ...options
}: EmojiFieldProps) {
  const box = useRef<HTMLDivElement>(null);
  const area = useRef<HTMLTextAreaElement>(null);
  const editor = useRef<EmojiEditor>(undefined);
  const latest = useRef(options);
  useImperativeHandle(ref, () => area.current!, []);

  useLayoutEffect(() => {
    latest.current = options;
  });
  useLayoutEffect(() => {
    editor.current ??= new EmojiEditor(area.current!, () => latest.current);
    editor.current.show(draft);
    // The box grows after the browser has scrolled to the caret, so scroll again.
    if (draft.end === draft.text.length) box.current!.scrollTop = box.current!.scrollHeight;
  }, [draft]);
  useEffect(() => {
    // Browsers load the font on first use, and the first pictures would be too narrow until then.
    document.fonts?.load('15px "Emoji Gap"', '\u{3fc00}');
    return editor.current!.connect();
  }, []);

  return (
    <div
      ref={box}
      className="no-scrollbar max-h-[calc(5*1.375rem+14px)] scroll-py-9 overflow-y-auto text-15 leading-[1.375rem]"
    >
      <div className="relative">
        <div aria-hidden className="emoji-text pointer-events-none relative z-1 text-transparent select-none">
          {splitPacked(pack(draft.text)).map(({ text, code }, index) =>
            code ? (
              <span
                key={index}
                className="bg-size-[1.2em_1.2em] bg-center bg-no-repeat"
                style={{ backgroundImage: `url(${emojiPicture(code)})` }}
              >
                {text}
              </span>
            ) : (
              text
            ),
          )}
          {/* Makes an empty last line count. */}
          {'\u200b'}
        </div>
        <textarea
          ref={area}
          rows={1}
          tabIndex={tabIndex}
          placeholder={placeholder}
          onFocus={onFocus}
          onBlur={onBlur}
          enterKeyHint={options.onSend && 'send'}
          className="emoji-text absolute inset-0 h-full resize-none overflow-hidden bg-transparent text-primary caret-accent outline-none placeholder:text-tertiary"
        />
      </div>
    </div>
  );
}
