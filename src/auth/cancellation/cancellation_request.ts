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

/** The user's latest request to delete the account. */
export interface CancellationRequest {
  status: AccountCancelState;
  /** The reviewer's note. */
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

/** Users without a request have no record. */
export function readCancellationRequest(data: unknown): CancellationRequest {
  const json = requireJsonObject(data ?? {});
  return {
    status: STATES.get(textOf(json.status)) ?? AccountCancelState.unknown,
    auditNote: textOf(json.auditNote),
  };
}
