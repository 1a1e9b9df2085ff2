import { worldPart } from '../world';

export interface Cancellation {
  status: 'applied' | 'approved' | 'rejected' | 'withdrawn';
  reason: string;
  auditNote: string;
  createTime: string;
}

/** The latest request of each account to be deleted. */
export const cancellationsIn = worldPart(() => new Map<string, Cancellation>());
