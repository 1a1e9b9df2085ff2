import type { Account } from '../accounts';
import { type World, worldPart } from '../world';
import type { Comment } from './comments';

/** A post of the community. */
export interface Moment {
  id: string;
  author: Account;
  content: string;
  gameId: string;
  media: Media[];
  createdAt: number;
  /** The platform recommends it, which also lets children see it. */
  featured: boolean;
  likes: Likes;
  /** Who keeps it among his favourites, by account id, with the time. */
  favouriteOf: Map<string, number>;
  /** The oldest first, replies among them. */
  comments: Comment[];
}

export interface Media {
  url: string;
  coverUrl: string;
  isVideo: boolean;
  width: number;
  height: number;
}

/** Who likes something. Most of them are only a number. */
export class Likes {
  private readonly ids = new Set<string>();

  constructor(private readonly others = 0) {}

  get count() {
    return this.others + this.ids.size;
  }

  isFrom = ({ id }: Account) => this.ids.has(id);

  /** Tells whether that is new. */
  set({ id }: Account, liked: boolean): boolean {
    if (!liked) return this.ids.delete(id);
    return !this.ids.has(id) && this.ids.add(id) !== undefined;
  }
}

/** What somebody posts; the rest begins empty. */
export type NewMoment = Pick<Moment, 'author' | 'content' | 'gameId' | 'media'> & Partial<Moment>;

export const newMoment = (world: World, known: NewMoment): Moment => ({
  id: world.newId(),
  createdAt: world.now(),
  featured: false,
  likes: new Likes(),
  favouriteOf: new Map(),
  comments: [],
  ...known,
});

/** The latest first. Who wants to hear of new moments and comments says so. */
export const communityIn = worldPart(
  (): { moments: Moment[]; onNew?: (moment: Moment, comment?: Comment) => void } => ({ moments: [] }),
);

export const momentsIn = (world: World): Moment[] => communityIn(world).moments;

export function addMoment(world: World, known: NewMoment): Moment {
  // Reads are compared by time: a post of the same millisecond would count as read.
  world.moveClock(1);
  const moment = newMoment(world, known);
  momentsIn(world).unshift(moment);
  communityIn(world).onNew?.(moment);
  return moment;
}
