import { requireJsonObject } from '@/core/network';
import { backendNow } from '@/core/values/backend_time';
import { defineEnum, type EnumMember } from '@/core/values/enums';
import { lookUp, readInt, textOf } from '@/core/values/readers';

export const ScanLoginState = defineEnum('ScanLoginState', [
  'created',
  'confirmed',
  'cancelled',
  'expired',
  'consumed',
  'unknown',
]);
export type ScanLoginState = EnumMember<typeof ScanLoginState>;

/** A desktop's login request. */
export interface ScanLoginRequest {
  clientName: string;
  status: ScanLoginState;
  /** In milliseconds; infinite if the backend sends no expiry. */
  expiresAt: number;
}

export function readScanLoginRequest(data: unknown): ScanLoginRequest {
  const { clientName, status, expireAt } = requireJsonObject(data);
  return { clientName: textOf(clientName), status: readState(status), expiresAt: readExpiry(expireAt) };
}

const readState = (value: unknown): ScanLoginState =>
  lookUp(ScanLoginState, textOf(value).toLowerCase()) ?? ScanLoginState.unknown;

/** Some backends send seconds, others milliseconds. */
function readExpiry(value: unknown): number {
  const count = readInt(value, Number.POSITIVE_INFINITY);
  return count >= 100_000_000_000 ? count : count * 1000;
}

/** Depends on the current time. */
export const isPending = ({ status, expiresAt }: ScanLoginRequest) =>
  status === ScanLoginState.created && expiresAt > backendNow();
