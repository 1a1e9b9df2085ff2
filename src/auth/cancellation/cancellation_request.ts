import { requireJsonObject } from '@/core/network';
import { defineEnum, type EnumMember } from '@/core/values/enums';
import { textOf } from '@/core/values/readers';

export const AccountCancelState = defineEnum('AccountCancelState', [
  'none',
  'applied',
  'approved',
  'rejected',
  'withdrawn',
  'unknown',
]);
export type AccountCancelState = EnumMember<typeof AccountCancelState>;

/** The latest request of a user to have the account deleted. */
export interface CancellationRequest {
  status: AccountCancelState;
  /** What the reviewer has to say. */
  auditNote: string;
}

const STATES = new Map<string, AccountCancelState>([
  ['', AccountCancelState.none],
  ['none', AccountCancelState.none],
  ['applied', AccountCancelState.applied],
  ['pending', AccountCancelState.applied],
  ['approved', AccountCancelState.approved],
  ['rejected', AccountCancelState.rejected],
  ['withdrawn', AccountCancelState.withdrawn],
  ['canceled', AccountCancelState.withdrawn],
  ['cancelled', AccountCancelState.withdrawn],
]);

/** Somebody who never asked has no record at all. */
export function readCancellationRequest(data: unknown): CancellationRequest {
  const json = requireJsonObject(data ?? {});
  return {
    status: STATES.get(textOf(json.status)) ?? AccountCancelState.unknown,
    auditNote: textOf(json.auditNote),
  };
}
