import { observable } from 'mobx';
import { AppError } from './errors';

const running = observable.set<string>();

/** For buttons that show a change as pending, on whichever page it was started. */
export const isOperationRunning = (key: string) => running.has(key);

/** Runs a change unless one with the same key, such as `follow:${id}`, is pending; then it throws. */
export async function runKeyedOperation<T>(key: string, action: () => Promise<T>): Promise<T> {
  if (running.has(key)) throw new AppError('操作正在进行，请勿重复点击');
  running.add(key);
  try {
    return await action();
  } finally {
    running.delete(key);
  }
}
