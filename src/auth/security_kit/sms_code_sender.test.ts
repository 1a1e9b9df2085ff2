import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ScreenScope } from '@/ui_kit/screen_model';
import { SmsCodeSender } from './sms_code_sender';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('another code can be sent after a minute, even if the phone was asleep', async () => {
  const sender = new SmsCodeSender(new ScreenScope());
  const request = vi.fn(async () => '短信验证码已发送');
  const send = () => sender.send(request);
  await sender.send(async () => undefined);
  expect(sender.countdown).toBe(0);

  await Promise.all([send(), send()]);
  await send();
  expect(request).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(18_000);
  expect(sender.countdown).toBe(42);

  const now = performance.now();
  vi.spyOn(performance, 'now').mockReturnValue(now + 50_000);
  vi.advanceTimersByTime(1000);
  expect(sender.countdown).toBe(0);
  expect(vi.getTimerCount()).toBe(0);
  await send();
  expect(request).toHaveBeenCalledTimes(2);
});
