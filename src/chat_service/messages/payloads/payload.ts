import { type JsonObject, readInt, textOf } from '@/core/values/readers';
import { objectIn } from '../json_values';

/** What a custom message carries. */
export type Payload = Readonly<JsonObject>;

const PAYLOAD_VERSION = 1;

export const payloadType = (payload: Payload) => textOf(payload.type).toLowerCase();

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
  const time = readInt(value, 0);
  return time > 0 ? new Date(time * unit) : undefined;
}
