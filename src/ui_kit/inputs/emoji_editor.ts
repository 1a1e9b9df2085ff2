import { pack, unpack } from './packed_text';
import { characterCount } from './text_entry';

/** A text with its emoji tokens, and the selection as offsets into it. */
export interface Draft {
  text: string;
  start: number;
  end: number;
}

export const emptyDraft: Draft = { text: '', start: 0, end: 0 };

export interface EmojiEditorOptions {
  /** Hears of every change of text or selection. While `composing` the text must stay as it is. */
  onChange: (draft: Draft, composing: boolean) => void;
  /** The keyboard's action key; without it that key breaks the line. */
  onSend?: () => void;
  /** Counted in characters of the text with its tokens. */
  maxLength?: number;
}

/** Keeps a text area that holds packed text and a draft with tokens in step. */
export class EmojiEditor {
  /** What both sides know: a draft that comes back late or unchanged must not move the caret. */
  private known = emptyDraft;
  private isWriting = false;
  private isComposing = false;
  private isShifted = false;

  constructor(
    private readonly area: HTMLTextAreaElement,
    private readonly options: () => EmojiEditorOptions,
  ) {}

  /** Starts to listen; the answer stops it. */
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

  /** Writes another draft into the area as one edit that can be undone. An empty one forgets the old text. */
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
    // Deleting and undoing may pass through a text that is still too long.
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
      // A token that was typed by hand becomes a picture too.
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

  /** Takes what is too much from in front of the caret, where it has just been typed or pasted. */
  private cutToLength() {
    const { maxLength = Number.POSITIVE_INFINITY } = this.options();
    const { value, selectionStart } = this.area;
    let excess = characterCount(unpack(value)) - maxLength;
    const before = [...value.slice(0, selectionStart)];
    while (excess > 0 && before.length) excess -= characterCount(unpack(before.pop()!));
    this.write(before.join('').length, selectionStart, '');
  }

  /** The events of our own edits say nothing new. */
  private edit(change: () => void) {
    this.isWriting = true;
    change();
    this.isWriting = false;
  }

  /** Makes the text another one and writes only what differs. */
  private rewrite(next: string) {
    // By characters, since all emoji share the first half of their surrogate pair.
    const [old, wanted] = [[...this.area.value], [...next]];
    const shorter = Math.min(old.length, wanted.length);
    let head = 0;
    while (head < shorter && old[head] === wanted[head]) head++;
    let tail = 0;
    while (tail < shorter - head && old.at(-1 - tail) === wanted.at(-1 - tail)) tail++;
    const placeOf = (index: number) => old.slice(0, index).join('').length;
    this.write(placeOf(head), placeOf(old.length - tail), wanted.slice(head, wanted.length - tail).join(''));
  }

  /** In the focused field this counts as typed, so that it can be undone. */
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
