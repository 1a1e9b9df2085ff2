import type { Account } from '../accounts';
import { worldPart } from '../world';

/** Launches that were asked for, each good for one visit within a minute. */
export const launchTicketsIn = worldPart(() => new Map<string, { account: Account; expiresAt: number }>());
