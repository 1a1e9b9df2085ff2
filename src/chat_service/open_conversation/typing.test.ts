import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ScreenScope } from '@/ui_kit/screen_model';
import { TypingIndicator } from './typing';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('the typing indicator ends with a signal, a message or a timeout', () => {
  const typing = new TypingIndicator(new ScreenScope());
  typing.take({ isTyping: true, sentAt: 2000 });
  typing.take({ isTyping: false, sentAt: 1500 });
  vi.advanceTimersByTime(1000);
  expect(typing.isShown).toBe(true);

  typing.take({ isTyping: false, sentAt: 3000 });
  vi.advanceTimersByTime(100);
  typing.take({ isTyping: true, sentAt: 3100 });
  vi.advanceTimersByTime(4900);
  expect(typing.isShown).toBe(true);
  vi.advanceTimersByTime(100);
  expect(typing.isShown).toBe(false);

  typing.take({ isTyping: true, sentAt: 4000 });
  typing.messageCame();
  typing.take({ isTyping: true, sentAt: 4100 });
  expect(typing.isShown).toBe(false);
  typing.take({ isTyping: false, sentAt: 4200 });
  typing.take({ isTyping: true, sentAt: 4300 });
  expect(typing.isShown).toBe(true);
});
