import { worldPart } from '../world';

export interface Interaction {
  accountId: string;
  kind: string;
  read: boolean;
}

/** What others did with somebody's posts. */
export const interactionsIn = worldPart((): { rows: Interaction[] } => ({ rows: [] }));
