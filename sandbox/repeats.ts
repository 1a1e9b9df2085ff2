import type { Call } from './routes';
import { worldPart } from './world';

const resultsIn = worldPart(() => new Map<string, unknown>());

/**
 * Runs what a call asks for, unless the same `requestId` of the same person has worked before: then its
 * first result is the answer again. What was refused may be tried afresh.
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
