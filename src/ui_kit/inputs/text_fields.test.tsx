import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { FocusReleaseArea, KeyboardKeepRegion } from './focus_rules';
import { SearchField } from './search_field';
import { cutAtCaret, digitsOnly } from './text_entry';
import { TextInput, type TextInputProps } from './text_input';

function Field({ onChange, ...props }: Partial<TextInputProps>) {
  const [value, setValue] = useState(props.value ?? '');
  return (
    <TextInput
      {...props}
      value={value}
      onChange={(text, composing) => {
        setValue(text.trim()); // an owner that changes the value
        onChange?.(text, composing);
      }}
    />
  );
}

afterEach(cleanup);

const field = () => screen.getByRole<HTMLInputElement>('textbox');

it.each([
  ['what was typed in the middle gives way, not the end', 'abXYcd', 4, 5, 'abXcd', 3],
  ['a picture letter counts once and is never halved', 'a😀😀', 5, 2, 'a😀', 3],
  ['a text within the limit stays', 'abc', 1, 3, 'abc', 1],
])('cuts at the caret: %s', (_, text, caret, maxLength, left, leftCaret) => {
  expect(cutAtCaret(text, caret, maxLength)).toEqual({ text: left, caret: leftCaret });
});

it('filters and shortens the input, and keeps the caret in its place', async () => {
  render(<Field filter={digitsOnly} maxLength={6} value="1256" />);
  field().focus();
  field().setSelectionRange(2, 2);
  await userEvent.keyboard('3x4');
  expect(field().value).toBe('123456');
  expect(field().selectionStart).toBe(4);
  await userEvent.keyboard('9');
  expect(field().value).toBe('123456');
});

it('does not interfere with a composition', () => {
  const onChange = vi.fn();
  render(<Field maxLength={2} onChange={onChange} />);
  const compose = (text: string) => fireEvent.input(field(), { target: { value: text }, isComposing: true });
  fireEvent.compositionStart(field());
  compose('ni hao ');
  expect(field().value).toBe('ni hao ');
  expect(onChange).toHaveBeenLastCalledWith('ni hao ', true);
  compose('你好啊');
  fireEvent.compositionEnd(field());
  expect(field().value).toBe('你好');
  expect(onChange).toHaveBeenLastCalledWith('你好', false);
});

it('moves on to the next enabled field, but not with the Enter of an input method', async () => {
  const onSubmit = vi.fn();
  render(
    <>
      <TextInput value="1" onChange={vi.fn()} action="next" onSubmit={onSubmit} />
      <input disabled />
      <TextInput value="" onChange={vi.fn()} placeholder="second" />
    </>,
  );
  const [first] = screen.getAllByRole('textbox');
  first!.focus();
  fireEvent.keyDown(first!, { key: 'Enter', isComposing: true });
  expect(onSubmit).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(onSubmit).toHaveBeenCalledWith('1');
  expect(document.activeElement).toBe(screen.getByPlaceholderText('second'));
});

it('clears a search once and keeps the focus', async () => {
  const onChange = vi.fn();
  const { rerender } = render(<SearchField value="" onChange={onChange} placeholder="输入群号" />);
  expect(screen.queryByLabelText('清空搜索')).toBeNull();
  rerender(<SearchField value="12" onChange={onChange} placeholder="输入群号" />);
  await userEvent.click(screen.getByLabelText('清空搜索'));
  expect(onChange.mock.calls).toEqual([['', false]]);
  expect(document.activeElement).toBe(field());
});

it('closes the keyboard on a touch outside, except in a region that keeps it open', async () => {
  const pressed = vi.fn();
  render(
    <FocusReleaseArea>
      <TextInput value="" onChange={vi.fn()} />
      <KeyboardKeepRegion>
        <button type="button" onClick={() => pressed('inside')}>
          inside
        </button>
      </KeyboardKeepRegion>
      <button type="button" onClick={() => pressed('outside')}>
        outside
      </button>
    </FocusReleaseArea>,
  );
  await userEvent.click(field());
  await userEvent.click(screen.getByText('inside'));
  expect(document.activeElement).toBe(field());
  await userEvent.click(screen.getByText('outside'));
  expect(document.activeElement).not.toBe(field());
  expect(pressed.mock.calls).toEqual([['inside'], ['outside']]);
});
