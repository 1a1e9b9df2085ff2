import { askOrFind } from '@/core/network';

interface SendOnceOptions<T> {
  /** An earlier try got no answer. */
  isUncertain: boolean;
  send: () => Promise<T>;
  /** What stands there already of what is to be sent. */
  find: () => Promise<T | undefined>;
  onUnanswered: () => void;
}

/** When an answer gets lost, what was sent may stand there all the same: nobody wants to see it twice. */
export async function sendOnce<T>({ isUncertain, send, find, onUnanswered }: SendOnceOptions<T>): Promise<T> {
  const arrived = isUncertain ? await find() : undefined;
  if (arrived !== undefined) return arrived;
  return askOrFind(send, () => {
    onUnanswered();
    return find();
  });
}

const JUST_NOW = 10 * 60_000;

/** Whether something can be what was sent without an answer: that is not older than ten minutes. */
export const isJustSent = (time: Date | undefined) =>
  Math.abs(Date.now() - (time?.getTime() ?? 0)) < JUST_NOW;
