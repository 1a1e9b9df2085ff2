import type { Account } from '../accounts';
import { type World, worldPart } from '../world';
import type { Comment } from './comments';

export interface Moment {
  id: string;
  author: Account;
  content: string;
  gameId: string;
  media: Media[];
  createdAt: number;
  /** Recommended by the platform. Youth mode shows only these posts. */
  featured: boolean;
  likes: Likes;
  /** The users who have it as a favourite: account id and time. */
  favouriteOf: Map<string, number>;
  /** Oldest first, including replies. */
  comments: Comment[];
}

export interface Media {
  url: string;
  coverUrl: string;
  isVideo: boolean;
  width: number;
  height: number;
}

/** The likes of a post or comment. Most of them are only counted. */
export class Likes {
  private readonly ids = new Set<string>();

  constructor(private readonly others = 0) {}

  get count() {
    return this.others + this.ids.size;
  }

  isFrom = ({ id }: Account) => this.ids.has(id);

  /** Returns whether this is a change. */
  set({ id }: Account, liked: boolean): boolean {
    if (!liked) return this.ids.delete(id);
    return !this.ids.has(id) && this.ids.add(id) !== undefined;
  }
}

/** The fields of a new post. The others have defaults. */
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

/** Newest first. `onNew` is called for new posts and comments. */
export const communityIn = worldPart(
  (): { moments: Moment[]; onNew?: (moment: Moment, comment?: Comment) => void } => ({ moments: [] }),
);

export const momentsIn = (world: World): Moment[] => communityIn(world).moments;

export function addMoment(world: World, known: NewMoment): Moment {
  // A post with the same timestamp as the last visit would count as read.
  world.moveClock(1);
  const moment = newMoment(world, known);
  momentsIn(world).unshift(moment);
  communityIn(world).onNew?.(moment);
  return moment;
}
