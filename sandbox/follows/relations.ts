import { type Account, accountsIn } from '../accounts';
import { type World, worldPart } from '../world';

/** One side of a follow. The sequence number lets a list continue where it stopped. */
interface Tie {
  account: Account;
  no: number;
}

export type FollowListKind = 'following' | 'followers' | 'mutual';

/** The relations of one user, by account id. */
interface Circle {
  following: Map<string, number>;
  followers: Map<string, number>;
  /** In both sets the latest come last. */
  closeFriends: Set<string>;
  blocked: Set<string>;
  remarks: Map<string, string>;
}

export class Relations {
  private readonly circles = new Map<string, Circle>();
  private lastNo = 0;

  constructor(private readonly world: World) {}

  follow(fan: Account, idol: Account) {
    this.lastNo += 1;
    this.circleOf(fan).following.set(idol.id, this.lastNo);
    this.circleOf(idol).followers.set(fan.id, this.lastNo);
  }

  unfollow(fan: Account, idol: Account) {
    this.circleOf(fan).following.delete(idol.id);
    this.circleOf(idol).followers.delete(fan.id);
    this.circleOf(fan).closeFriends.delete(idol.id);
  }

  setBlocked(me: Account, other: Account, blocked: boolean) {
    const circle = this.circleOf(me);
    circle.blocked.delete(other.id);
    if (blocked) circle.blocked.add(other.id);
  }

  setCloseFriend(me: Account, other: Account, close: boolean) {
    const circle = this.circleOf(me);
    circle.closeFriends.delete(other.id);
    if (close) circle.closeFriends.add(other.id);
  }

  setRemark(me: Account, other: Account, remark: string) {
    this.circleOf(me).remarks.set(other.id, remark.trim());
  }

  follows = (fan: Account, idol: Account) => this.circleOf(fan).following.has(idol.id);
  areMutual = (one: Account, other: Account) => this.follows(one, other) && this.follows(other, one);
  hasBlocked = (me: Account, other: Account) => this.circleOf(me).blocked.has(other.id);
  isCloseFriend = (me: Account, other: Account) => this.circleOf(me).closeFriends.has(other.id);
  remarkFor = (me: Account, other: Account) => this.circleOf(me).remarks.get(other.id) ?? '';

  /** Latest first. */
  list(me: Account, kind: FollowListKind): Tie[] {
    const { following, followers } = this.circleOf(me);
    if (kind !== 'mutual') return this.tiesOf(kind === 'following' ? following : followers);
    const mutual = [...following].flatMap(([id, no]): [string, number][] => {
      const back = followers.get(id);
      return back === undefined ? [] : [[id, Math.max(no, back)]];
    });
    return this.tiesOf(mutual).sort((one, other) => other.no - one.no);
  }

  closeFriendsOf = (me: Account): Account[] => this.latestFirst(this.circleOf(me).closeFriends);
  blockedBy = (me: Account): Account[] => this.latestFirst(this.circleOf(me).blocked);

  private latestFirst(ids: Iterable<string>): Account[] {
    return [...ids].reverse().map((id) => accountsIn(this.world).find(id)!);
  }

  private tiesOf(ties: Iterable<[string, number]>): Tie[] {
    return [...ties].reverse().map(([id, no]) => ({ account: accountsIn(this.world).find(id)!, no }));
  }

  private circleOf({ id }: Account): Circle {
    const circle = this.circles.get(id) ?? {
      following: new Map(),
      followers: new Map(),
      closeFriends: new Set(),
      blocked: new Set(),
      remarks: new Map(),
    };
    this.circles.set(id, circle);
    return circle;
  }
}

export const relationsIn = worldPart((world) => new Relations(world));
