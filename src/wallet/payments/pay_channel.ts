import { readObjects } from '@/core/values/list_readers';
import { type JsonObject, textOf } from '@/core/values/readers';

/** A way to pay that the backend offers, such as "alipay". */
export interface PayChannel {
  code: string;
  name: string;
}

/** Entries without a code are left out. A channel without a name goes by its code. */
export const readPayChannels = (list: unknown): PayChannel[] =>
  readObjects(list, readPayChannel).filter(({ code }) => code);

function readPayChannel(json: JsonObject): PayChannel {
  const code = textOf(json.code ?? json.channel);
  return { code, name: textOf(json.name ?? json.label) || code };
}

/** The channels with Alipay at the head when it is among them. */
export function alipayFirst(channels: readonly PayChannel[]): PayChannel[] {
  const alipay = channels.find(({ code }) => code === 'alipay');
  return alipay ? [alipay, ...channels.filter((channel) => channel !== alipay)] : [...channels];
}
