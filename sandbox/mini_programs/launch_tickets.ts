import type { Account } from '../accounts';
import { worldPart } from '../world';

/** Issued launch tickets. Each is valid for one visit within a minute. */
export const launchTicketsIn = worldPart(() => new Map<string, { account: Account; expiresAt: number }>());
