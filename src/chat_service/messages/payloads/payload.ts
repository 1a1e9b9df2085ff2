import { type JsonObject, readInt, textOf } from '@/core/values/readers';
import { objectIn } from '../json_values';

/** The content of a custom message. */
export type Payload = Readonly<JsonObject>;

const PAYLOAD_VERSION = 1;

export const payloadType = (payload: Payload) => textOf(payload.type).toLowerCase();

/** The types of cards. Every table by `CardType` needs an entry for each. */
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

/** Undefined for payloads that are not cards. */
export function cardTypeOf(payload: Payload): CardType | undefined {
  const type = payloadType(payload);
  return cardTypes.find((known) => known === type);
}

/** The fields of a payload, or undefined if its type or version differs. */
export const readPayloadData = (payload: Payload, type: string): JsonObject | undefined =>
  payloadType(payload) === type && readInt(payload.ver, 0) === PAYLOAD_VERSION
    ? objectIn(payload.data)
    : undefined;

const MAX_ID_LENGTH = 128;

/** Any user can write a card. "" for text that is too long for an id: every request with it would fail. */
export function readId(value: unknown): string {
  const id = textOf(value);
  return id.length > MAX_ID_LENGTH ? '' : id;
}

/** Leaves out `optional` fields that are empty or 0. */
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
