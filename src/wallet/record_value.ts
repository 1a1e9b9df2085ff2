import type { JsonObject } from '@/core/values/readers';

/** Wallet records arrive with keys such as `orderNo` from one part of the backend and `order_no` from another. */
export const valueIn = (json: JsonObject, key: string): unknown =>
  json[key] ?? json[key.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)];

/** The text as it came. A code with a blank in it is another code. */
export const exactTextOf = (value: unknown): string => String(value ?? '');
