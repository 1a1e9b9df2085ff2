import { render, screen, waitFor } from '@testing-library/react';
import { StrictMode } from 'react';
import { expect, it } from 'vitest';
import { LayerStackView, type PageView, page, push, replaceAll } from '../navigation';
import { stack } from '../navigation/stack';
import type { ScreenScope } from './screen_scope';
import { useScreen } from './use_screen';

const loaded: ScreenScope[] = [];

const Counter: PageView = () => {
  useScreen((scope) => ({ load: () => loaded.push(scope) }));
  return <p>计数</p>;
};
const Cover: PageView = () => <p>盖住</p>;

/** Waits for all page animations to end. */
const settle = () => waitFor(() => expect(stack.layers.every(({ phase }) => phase === 'open')).toBe(true));

it('creates one model per opening, keeps it while the page is covered, and closes it with the page', async () => {
  render(
    <StrictMode>
      <LayerStackView placeholder={() => null} />
    </StrictMode>,
  );
  replaceAll(page(() => Cover));
  await settle();
  void push(page(() => Counter));
  await settle();
  expect(screen.getByText('计数')).toBeTruthy();
  void push(page(() => Cover));
  await settle();
  expect(loaded.map((scope) => scope.isOpen)).toEqual([true]);

  stack.back();
  await settle();
  expect(loaded.map((scope) => scope.isOpen)).toEqual([true]);
  stack.back();
  await settle();
  expect(loaded.map((scope) => scope.isOpen)).toEqual([false]);
});
