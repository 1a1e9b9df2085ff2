import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Subscription } from './subscription';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a retry does not subscribe to users who are no longer wanted', async () => {
  const held = new Set<string>();
  let isDead = true;
  const call = (change: (id: string) => unknown) => async (ids: string[]) => {
    await new Promise((answered) => setTimeout(answered, 1500));
    if (isDead) return { code: 9508, desc: '断网了' };
    ids.forEach(change);
    return { code: 0, desc: '' };
  };
  const subscription = new Subscription(
    '订阅',
    call((id) => held.add(id)),
    call((id) => held.delete(id)),
  );
  void subscription.follow(['old']);
  await vi.advanceTimersByTimeAsync(1500);
  isDead = false;
  // This request is still pending when the retry for the others is due.
  await vi.advanceTimersByTimeAsync(1000);
  void subscription.follow(['new']);
  await vi.advanceTimersByTimeAsync(60_000);
  expect([...held]).toEqual(['new']);
});
