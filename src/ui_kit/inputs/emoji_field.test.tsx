/*
 * Drives the chat input's text area the way a browser would and compares the draft it reports with
 * the expected one. The helpers change the area's value and selection themselves, then fire the
 * matching events; the field answers through its owner's state, whose latest draft is kept in a
 * record for the tests. One test replays pseudo-random edits against a simple list, and the others
 * cover the length limit, the Enter key and rendered pictures.
 */
import { act, cleanup, fireEvent, render } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { type Draft, emptyDraft } from './emoji_editor';
import { EmojiField } from './emoji_field';
import { buildEmojiSpans } from './emoji_text';

afterEach(cleanup);

/** Edits the text like a browser does after a key or command. */
function editAsBrowser(area: HTMLTextAreaElement, text: string, inputType: string) {
  const { value, selectionStart, selectionEnd } = area;
  area.value = value.slice(0, selectionStart) + text + value.slice(selectionEnd);
  area.setSelectionRange(selectionStart + text.length, selectionStart + text.length);
  fireEvent(area, new InputEvent('input', { inputType, bubbles: true }));
}

// A command becomes an edit at the selection of the focused element, with its name as the input
// type, so the area must have focus.
document.execCommand = (command, _, text = '') => {
  editAsBrowser(document.activeElement as HTMLTextAreaElement, text, command);
  return true;
};

interface OwnerProps {
  onDraft: (draft: Draft, assign: (draft: Draft) => void) => void;
  onSend: () => void;
  maxLength?: number;
}

function Owner({ onDraft, ...options }: OwnerProps) {
  const [draft, setDraft] = useState(emptyDraft);
  onDraft(draft, setDraft);
  return <EmojiField draft={draft} onChange={setDraft} {...options} />;
}

/** A focused field with its draft. */
function openField(maxLength?: number) {
  const onSend = vi.fn();
  const owner = { draft: emptyDraft, assign: (_: Draft) => {} };
  const onDraft: OwnerProps['onDraft'] = (draft, assign) => {
    owner.draft = draft;
    owner.assign = (next) => act(() => assign(next));
  };
  const { container } = render(<Owner onDraft={onDraft} onSend={onSend} maxLength={maxLength} />);
  const area = container.querySelector('textarea')!;
  area.focus();

  const type = (text: string) => editAsBrowser(area, text, 'insertText');
  const select = (from: number, to = from) => {
    area.setSelectionRange(from, to);
    act(() => void document.dispatchEvent(new Event('selectionchange')));
  };
  const backspace = () => {
    const { value, selectionStart, selectionEnd } = area;
    // Spreading splits by code point, so an emoji of two units goes as a whole: with "a😀" and the
    // caret at 3, the selection becomes 1 to 3.
    const last = [...value.slice(0, selectionStart)].at(-1) ?? '';
    if (selectionStart === selectionEnd) area.setSelectionRange(selectionStart - last.length, selectionEnd);
    editAsBrowser(area, '', 'deleteContentBackward');
  };
  const compose = (steps: string[]) => {
    fireEvent.compositionStart(area);
    const from = area.selectionStart;
    for (const step of steps) {
      // Each step replaces the one before it, since `from` stays put: after "n" at 4 the selection
      // is 4 to 5, and "ni" takes its place. The first step replaces whatever was selected.
      area.setSelectionRange(from, area.selectionEnd);
      editAsBrowser(area, step, 'insertCompositionText');
    }
    fireEvent.compositionEnd(area);
  };
  const clipboard = (kind: 'cut' | 'paste', text = '') => {
    let taken = '';
    const clipboardData = {
      getData: () => text,
      setData: (_: string, value: string) => {
        taken = value;
      },
    };
    fireEvent(area, Object.assign(new Event(kind, { bubbles: true, cancelable: true }), { clipboardData }));
    return taken;
  };
  return { area, container, owner, onSend, select, type, backspace, compose, clipboard };
}

/** The offset of an item in the text area. */
const placeOf = (area: HTMLTextAreaElement, index: number) => [...area.value].slice(0, index).join('').length;

it('matches a plain list of letters and emoji after any sequence of edits', () => {
  let seed = 11;
  const random = (below: number) => {
    // The fixed seed gives the same edits on each run, so a failure can be reproduced. The product
    // stays below 2^53 and is therefore exact.
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  const pick = <Item,>(items: Item[]) => items[random(items.length)]!;

  for (let round = 0; round < 6; round++) {
    const { area, container, owner, select, type, backspace, compose, clipboard } = openField();
    // The model: one entry per character or whole emoji token, with `from` and `to` as indexes
    // into this list, not text offsets.
    const items: string[] = [];
    let [from, to] = [0, 0];
    const put = (...added: string[]) => {
      items.splice(from, to - from, ...added);
      from += added.length;
      to = from;
    };
    const steps: Record<string, () => void> = {
      letter() {
        const letter = pick(['a', '好', '😀', '\n', '[']);
        type(letter);
        put(letter);
      },
      compose() {
        compose(['n', 'ni', 'nih', '你好']);
        put('你', '好');
      },
      emoji() {
        const token = pick(['[e:smile]', '[e:fire]']);
        const { text, start, end } = owner.draft;
        // The draft holds the token itself, so the caret moves by its full length, 9 for
        // "[e:smile]", though the area has one character for it.
        const caret = start + token.length;
        owner.assign({ text: text.slice(0, start) + token + text.slice(end), start: caret, end: caret });
        put(token);
      },
      paste() {
        clipboard('paste', 'x[e:grin][e:nobody]');
        put('x', '[e:grin]', ...'[e:nobody]');
      },
      cut() {
        expect(clipboard('cut')).toBe(items.slice(from, to).join(''));
        put();
      },
      backspace() {
        backspace();
        if (from === to) from = Math.max(0, from - 1);
        put();
      },
      select() {
        from = random(items.length + 1);
        // Selects at most two items. The bound is at least 1, and `to` cannot pass the end of the
        // list.
        to = from + random(Math.min(3, items.length - from + 1));
        select(placeOf(area, from), placeOf(area, to));
      },
    };
    for (let step = 0; step < 60; step++) {
      const name = pick(Object.keys(steps));
      steps[name]!();
      const lengthOf = (count: number) => items.slice(0, count).join('').length;
      expect(owner.draft, `round ${round}, step ${step}: ${name}`).toEqual({
        text: items.join(''),
        start: lengthOf(from),
        end: lengthOf(to),
      });
    }
    const drawn = container.querySelectorAll('[style*="background-image"]');
    expect(drawn.length).toBe(items.filter((item) => /^\[e:\w+]$/.test(item)).length);
    cleanup();
  }
});

it('shortens a text where it became too long, after the composition and without splitting an emoji', () => {
  const { area, owner, type, select, compose, clipboard } = openField(12);
  type('12345678');
  select(4);
  compose(['ni hao ma', '你好吗朋友']);
  // The composition may pass the limit while it runs. Its final text makes 13 characters, one too
  // many, and the cut falls on the end of the inserted part, not on "5678".
  expect(owner.draft).toEqual({ text: '1234你好吗朋5678', start: 8, end: 8 });
  owner.assign({ text: '1234', start: 2, end: 2 });
  clipboard('paste', '[e:smile]');
  // The 9 characters of the token would make 13, and part of a token would be plain text, so none
  // of it is inserted.
  expect(owner.draft).toEqual({ text: '1234', start: 2, end: 2 });
  expect(area.value).toBe('1234');
});

it('the action key sends, and with Shift it inserts a line break', () => {
  const { area, onSend } = openField();
  const press = (shiftKey: boolean) => {
    fireEvent.keyDown(area, { key: 'Enter', shiftKey });
    // An input event carries no Shift state, so the key press has to come first. `dispatchEvent`
    // returns false if the field cancelled the line break.
    const event = new InputEvent('beforeinput', { inputType: 'insertLineBreak', cancelable: true });
    return area.dispatchEvent(event);
  };
  expect(press(true)).toBe(true);
  expect(onSend).not.toHaveBeenCalled();
  expect(press(false)).toBe(false);
  expect(onSend).toHaveBeenCalledOnce();
});

it.each([
  ['a[e:smile]b', 'a<微笑>b'],
  ['[e:smile][e:fire]', '<微笑><火>'],
  ['[e:] [e:smile_1] [E:smile] [e:nobody]', '[e:] [e:smile_1] [E:smile] [e:nobody]'],
])('draws the emoji of %s', (text, drawn) => {
  const { container } = render(<p>{buildEmojiSpans(text)}</p>);
  // `textContent` ignores pictures, so each becomes its label in angle brackets, which tells it
  // from a token left as text in square ones.
  for (const picture of container.querySelectorAll('img'))
    picture.replaceWith(picture.alt.replace(/\[(.*)]/, '<$1>'));
  expect(container.textContent).toBe(drawn);
});
