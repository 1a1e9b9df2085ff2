import { expect, test, vi } from 'vitest';
import { networkMonitor } from '@/core/network';
import { toasts } from '@/ui_kit/overlays/toasts';
import { watchNetwork } from './network_notice';

test('a lost connection is reported only if it does not return within seconds', () => {
  vi.useFakeTimers();
  watchNetwork();
  const toastAfter = (availability: 'online' | 'offline', ms: number) => {
    toasts.hide();
    networkMonitor.availability = availability;
    vi.advanceTimersByTime(ms);
    return toasts.current?.text;
  };
  for (const availability of ['offline', 'online', 'offline', 'online', 'offline'] as const)
    expect(toastAfter(availability, 2000)).toBeUndefined();
  expect(toastAfter('offline', 2000)).toBe('网络连接已断开');
  expect(toastAfter('online', 4000)).toBe('网络已恢复');
  vi.useRealTimers();
});
