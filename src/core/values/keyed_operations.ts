import { observable } from 'mobx';
import { AppError } from './errors';

const running = observable.set<string>();

/** For buttons that show that their change is under way, from whichever page it was started. */
export const isOperationRunning = (key: string) => running.has(key);

/** Runs a change that must not run twice at once, such as "follow:" and whom. A second one fails. */
export async function runKeyedOperation<T>(key: string, action: () => Promise<T>): Promise<T> {
  if (running.has(key)) throw new AppError('操作正在进行，请勿重复点击');
  running.add(key);
  try {
    return await action();
  } finally {
    running.delete(key);
  }
}
