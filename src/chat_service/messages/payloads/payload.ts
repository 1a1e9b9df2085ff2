import { type JsonObject, readInt, textOf } from '@/core/values/readers';
import { objectIn } from '../json_values';

/** What a custom message carries. */
export type Payload = Readonly<JsonObject>;

const PAYLOAD_VERSION = 1;

export const payloadType = (payload: Payload) => textOf(payload.type).toLowerCase();

/** What members of a chat send each other beside words and files. Every table by card has an entry for each. */
const cardTypes = [
  'px_sticker',
  'px_card',
  'px_moment',
  'px_mini_program',
  'px_order_progress',
  'px_order_quote',
  'px_order_split',
  'px_gift',
  'px_red_packet',
  'px_transfer',
  'px_wallet_tip',
] as const;

export type CardType = (typeof cardTypes)[number];

/** None for everything else that a message may carry, whatever its type says. */
export function cardTypeOf(payload: Payload): CardType | undefined {
  const type = payloadType(payload);
  return cardTypes.find((known) => known === type);
}

/** The fields of a payload of this type; none when it is of another type or version. */
export const readPayloadData = (payload: Payload, type: string): JsonObject | undefined =>
  payloadType(payload) === type && readInt(payload.ver, 0) === PAYLOAD_VERSION
    ? objectIn(payload.data)
    : undefined;

/** Of the `optional` fields it writes those that say something: no empty texts, no zeros. */
export function makePayload(type: string, always: JsonObject, optional: JsonObject = {}): Payload {
  const said = Object.entries(optional)
    .map(([name, value]) => [name, typeof value === 'string' ? value.trim() : value])
    .filter(([, value]) => value);
  return { type, ver: PAYLOAD_VERSION, data: { ...always, ...Object.fromEntries(said) } };
}

export function optionalTime(value: unknown, unit: 1 | 1000): Date | undefined {
  const time = new Date(readInt(value, 0) * unit);
  return time.getTime() > 0 ? time : undefined;
}
