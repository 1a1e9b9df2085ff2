import { worldPart } from '../world';

export interface Cancellation {
  status: 'applied' | 'approved' | 'rejected' | 'withdrawn';
  reason: string;
  auditNote: string;
  createTime: string;
}

/** The latest deletion request of each account. */
export const cancellationsIn = worldPart(() => new Map<string, Cancellation>());
