import { pack, unpack } from './packed_text';
import { characterCount } from './text_entry';

/** A text with emoji tokens, and the selection as offsets into it. */
export interface Draft {
  text: string;
  start: number;
  end: number;
}

export const emptyDraft: Draft = { text: '', start: 0, end: 0 };

export interface EmojiEditorOptions {
  /** Called on every change of the text or selection. Do not change the text while `composing`. */
  onChange: (draft: Draft, composing: boolean) => void;
  /** The keyboard's action key. By default it inserts a line break. */
  onSend?: () => void;
  /** In characters of the text with its tokens. */
  maxLength?: number;
}

/** Synchronises a text area, which contains packed text, with a draft, which contains tokens. */
export class EmojiEditor {
  /** The last draft on both sides. Setting it again must not move the caret. */
  private known = emptyDraft;
  private isWriting = false;
  private isComposing = false;
  private isShifted = false;

  constructor(
    private readonly area: HTMLTextAreaElement,
    private readonly options: () => EmojiEditorOptions,
  ) {}

  /** Adds the listeners. Returns a function that removes them. */
  connect() {
    const { area } = this;
    const stop = new AbortController();
    const { signal } = stop;
    area.addEventListener('beforeinput', (event) => this.hearBeforeInput(event), { signal });
    area.addEventListener('input', (event) => this.hearInput(event as InputEvent), { signal });
    area.addEventListener('compositionstart', () => this.hearComposition(true), { signal });
    area.addEventListener('compositionend', () => this.hearComposition(false), { signal });
    area.addEventListener('copy', (event) => this.copy(event), { signal });
    area.addEventListener('cut', (event) => this.cut(event), { signal });
    area.addEventListener('paste', (event) => this.paste(event), { signal });
    area.addEventListener('keydown', (event) => this.hearKey(event), { signal });
    document.addEventListener('selectionchange', () => this.hearSelection(), { signal });
    return () => stop.abort();
  }

  /** Shows another draft as a single edit that can be undone. An empty draft clears the undo history. */
  show(draft: Draft) {
    if (isSame(draft, this.known)) return;
    this.known = draft;
    const { area } = this;
    this.edit(() => {
      if (draft.text) this.rewrite(pack(draft.text));
      else area.value = '';
    });
    const placeOf = (offset: number) => pack(draft.text.slice(0, offset)).length;
    const [from, to] = [placeOf(draft.start), placeOf(draft.end)];
    if (area.selectionStart !== from || area.selectionEnd !== to) area.setSelectionRange(from, to);
  }

  private hearBeforeInput(event: InputEvent) {
    const { onSend } = this.options();
    if (event.inputType !== 'insertLineBreak' || !onSend || this.isShifted || this.isWriting) return;
    event.preventDefault();
    onSend();
  }

  private hearInput({ inputType }: InputEvent) {
    if (this.isWriting) return;
    if (this.isComposing) return this.report();
    // While deleting or undoing, the text may still be too long.
    this.settle(!/^(delete|history)/.test(inputType));
  }

  private hearComposition(isComposing: boolean) {
    this.isComposing = isComposing;
    if (!isComposing) this.settle(true);
  }

  private hearSelection() {
    if (document.activeElement === this.area && !this.isWriting) this.report();
  }

  private hearKey({ shiftKey }: KeyboardEvent) {
    this.isShifted = shiftKey;
  }

  private copy(event: ClipboardEvent) {
    const { value, selectionStart, selectionEnd } = this.area;
    event.clipboardData?.setData('text/plain', unpack(value.slice(selectionStart, selectionEnd)));
    event.preventDefault();
  }

  private cut(event: ClipboardEvent) {
    this.copy(event);
    this.replaceSelection('');
  }

  private paste(event: ClipboardEvent) {
    event.preventDefault();
    const text = event.clipboardData?.getData('text/plain') ?? '';
    this.replaceSelection(pack(text.replace(/\r\n?/g, '\n')));
  }

  private replaceSelection(packed: string) {
    const { selectionStart, selectionEnd } = this.area;
    this.edit(() => this.write(selectionStart, selectionEnd, packed));
    this.settle(true);
  }

  private settle(cuts: boolean) {
    this.edit(() => {
      // Tokens typed by hand become pictures too.
      this.rewrite(pack(this.area.value));
      if (cuts) this.cutToLength();
    });
    this.report();
  }

  private report() {
    const { value, selectionStart, selectionEnd } = this.area;
    const offsetOf = (place: number) => unpack(value.slice(0, place)).length;
    const draft = { text: unpack(value), start: offsetOf(selectionStart), end: offsetOf(selectionEnd) };
    if (isSame(draft, this.known)) return;
    this.known = draft;
    this.options().onChange(draft, this.isComposing);
  }

  /** Removes excess characters before the caret, where they were typed or pasted. */
  private cutToLength() {
    const { maxLength = Number.POSITIVE_INFINITY } = this.options();
    const { value, selectionStart } = this.area;
    let excess = characterCount(unpack(value)) - maxLength;
    const before = [...value.slice(0, selectionStart)];
    while (excess > 0 && before.length) excess -= characterCount(unpack(before.pop()!));
    this.write(before.join('').length, selectionStart, '');
  }

  /** Ignores the events of our own edits. */
  private edit(change: () => void) {
    this.isWriting = true;
    change();
    this.isWriting = false;
  }

  /** Replaces only the part of the text that differs. */
  private rewrite(next: string) {
    // Compares whole characters, since all emoji start with the same surrogate.
    const [old, wanted] = [[...this.area.value], [...next]];
    const shorter = Math.min(old.length, wanted.length);
    let head = 0;
    while (head < shorter && old[head] === wanted[head]) head++;
    let tail = 0;
    while (tail < shorter - head && old.at(-1 - tail) === wanted.at(-1 - tail)) tail++;
    const placeOf = (index: number) => old.slice(0, index).join('').length;
    this.write(placeOf(head), placeOf(old.length - tail), wanted.slice(head, wanted.length - tail).join(''));
  }

  /** In a focused field this counts as typing, so it can be undone. */
  private write(from: number, to: number, text: string) {
    const { area } = this;
    if (from === to && !text) return;
    if (document.activeElement === area) {
      area.setSelectionRange(from, to);
      if (document.execCommand?.(text ? 'insertText' : 'delete', false, text)) return;
    }
    area.setRangeText(text, from, to, 'end');
  }
}

const isSame = (one: Draft, other: Draft) =>
  one.text === other.text && one.start === other.start && one.end === other.end;
