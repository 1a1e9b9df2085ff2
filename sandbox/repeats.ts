import type { Call, Routes } from './routes';
import { worldPart } from './world';

const resultsIn = worldPart(() => new Map<string, unknown>());

/**
 * Runs an action only once per user and `requestId`. A repeated call returns the first result. Refused calls can be
 * retried.
 *
 *     'POST /app/gift/send': (call) => firstTime(call, () => sendGift(call)),
 */
export function firstTime<T>({ world, me, text }: Pick<Call, 'world' | 'me' | 'text'>, run: () => T): T {
  const results = resultsIn(world);
  const key = `${me.id} ${text('requestId')}`;
  if (!text('requestId')) return run();
  if (!results.has(key)) results.set(key, run());
  return results.get(key) as T;
}

/** Applies `firstTime` to all routes. */
export const repeatable = (routes: Record<string, (call: Call) => unknown>): Routes =>
  Object.fromEntries(
    Object.entries(routes).map(([key, run]) => [key, (call: Call) => firstTime(call, () => run(call))]),
  );
