import { readObjects } from '@/core/values/list_readers';
import { type JsonObject, textOf } from '@/core/values/readers';

/** A payment method of the backend, such as "alipay". */
export interface PayChannel {
  code: string;
  name: string;
}

/** Skips entries without a code. The code replaces a missing name. */
export const readPayChannels = (list: unknown): PayChannel[] =>
  readObjects(list, readPayChannel).filter(({ code }) => code);

function readPayChannel(json: JsonObject): PayChannel {
  const code = textOf(json.code ?? json.channel);
  return { code, name: textOf(json.name ?? json.label) || code };
}

/** Puts Alipay first. */
export function alipayFirst(channels: readonly PayChannel[]): PayChannel[] {
  const alipay = channels.find(({ code }) => code === 'alipay');
  return alipay ? [alipay, ...channels.filter((channel) => channel !== alipay)] : [...channels];
}
