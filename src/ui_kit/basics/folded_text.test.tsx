import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { beginningOf, FoldedText } from './folded_text';

test.each([
  ['早\n'.repeat(20), undefined],
  ['早'.repeat(500), undefined],
  [`早${'\n'.repeat(480)}安`, `早${'\n'.repeat(23)}`],
  [`${'早'.repeat(495)}[e:smile]`, '早'.repeat(495)],
  [`${'早'.repeat(499)}🐱`, '早'.repeat(499)],
])('shows about one screen of a long text (%#)', (text, beginning = text) => {
  expect(beginningOf(text)).toBe(beginning);
});

test('a tap shows the rest of the text', async () => {
  render(<FoldedText text={`早${'\n'.repeat(480)}安`} />);
  expect(screen.queryByText(/安/)).toBeNull();
  await userEvent.click(screen.getByRole('button', { name: '展开全文' }));
  expect(screen.getByText(/安/)).toBeTruthy();
  await userEvent.click(screen.getByRole('button', { name: '收起' }));
  expect(screen.queryByText(/安/)).toBeNull();
});
