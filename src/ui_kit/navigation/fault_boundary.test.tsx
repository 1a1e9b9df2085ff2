import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { LayerStackView, type PageView, page, push, replaceAll } from '.';

let isBroken = true;
const Below: PageView = () => <p>下面</p>;
const Broken: PageView = () => {
  if (isBroken) throw new Error('a fault');
  return <p>好了</p>;
};

it('a broken page does not affect others and offers a retry', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  render(
    <LayerStackView
      placeholder={({ failed, retry }) => (
        <button type="button" onClick={retry}>
          {failed ? '重新加载' : ''}
        </button>
      )}
    />,
  );
  act(() => replaceAll(page(() => Below)));
  act(() => void push(page(() => Broken)));
  const retry = await screen.findByRole('button', { name: '重新加载' });
  expect(screen.getByText('下面')).toBeTruthy();
  isBroken = false;
  fireEvent.click(retry);
  expect(await screen.findByText('好了')).toBeTruthy();
});

it('retries a page by itself whose code failed to load', async () => {
  const load = vi
    .fn(async (): Promise<PageView> => () => <p>到了</p>)
    .mockRejectedValueOnce(new TypeError('offline'));
  render(<LayerStackView placeholder={({ failed }) => <p>{failed ? '加载失败' : ''}</p>} />);
  act(() => replaceAll(page(load)));
  expect(await screen.findByText('加载失败')).toBeTruthy();
  expect(await screen.findByText('到了')).toBeTruthy();
});
