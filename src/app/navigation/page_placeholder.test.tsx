import { act, render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { networkMonitor } from '@/core/network';
import { PagePlaceholder } from './page_placeholder';

it('tries again by itself when the connection is back, but not while the page is on its way', () => {
  const retry = vi.fn();
  const comeBack = () =>
    act(() => {
      networkMonitor.availability = 'offline';
      networkMonitor.availability = 'online';
    });
  const { rerender } = render(<PagePlaceholder failed={false} retry={retry} />);
  comeBack();
  expect(retry).not.toHaveBeenCalled();
  rerender(<PagePlaceholder failed retry={retry} />);
  comeBack();
  expect(retry).toHaveBeenCalledOnce();
});
