/*
 * Holds what users write to support, in one list for all accounts.
 */
import { worldPart } from '../world';

export interface Feedback {
  id: string;
  accountId: string;
  content: string;
  contact: string;
  /**
   * Text of the `imagesJson` field, stored as received.
   */
  images: string;
  status: 'submitted' | 'processing' | 'closed';
  reply: string;
  createTime: string;
}

/** Newest first. */
export const feedbackIn = worldPart((): { rows: Feedback[] } => ({ rows: [] }));
