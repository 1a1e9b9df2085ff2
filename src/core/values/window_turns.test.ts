import { expect, test, vi } from 'vitest';
import { WindowTurns } from './window_turns';

test('windows take turns, but do not wait forever, and a failed task is not started again', async () => {
  const [first, second] = [new WindowTurns(), new WindowTurns()];
  const order: string[] = [];
  const task = (name: string, ms: number) => async () => {
    order.push(`${name} starts`);
    await new Promise((resolve) => setTimeout(resolve, ms));
    order.push(`${name} ends`);
  };
  await Promise.all([first.run('a', 10_000, task('one', 30)), second.run('a', 10_000, task('two', 0))]);
  expect(order).toEqual(['one starts', 'one ends', 'two starts', 'two ends']);

  await new Promise<void>((start) => {
    const hang = () => new Promise(() => start());
    void first.run('a', 10_000, hang);
  });
  await first.run('a', 10_000, task('same window', 0));
  const failing = vi.fn(() => Promise.reject(new DOMException('', 'TimeoutError')));
  await expect(second.run('a', 10, failing)).rejects.toThrow();
  await expect(second.run('b', 10, failing)).rejects.toThrow();
  expect(failing).toHaveBeenCalledTimes(2);
});
