import { worldPart } from '../world';
import { Inboxes } from './inboxes';
import { seedChats } from './seeds/seeds';
import { Threads } from './threads';

/** All that was ever said, and everybody's side of it. */
export interface ChatStore {
  readonly threads: Threads;
  readonly inboxes: Inboxes;
}

export const chatStoreIn = worldPart((world): ChatStore => {
  const store = { threads: new Threads(world), inboxes: new Inboxes() };
  seedChats(world, store);
  return store;
});
