import type { Group } from '../../../src/platform/chat_sdk/records';
import type { Account } from '../../accounts';
import type { World } from '../../world';

export const roles = { member: 200, admin: 300, owner: 400 } as const;
export type Role = (typeof roles)[keyof typeof roles];

/** The rules for joining directly, and by invitation of a member. */
export const admission = { closed: 0, approval: 1, free: 2 } as const;
export type Admission = (typeof admission)[keyof typeof admission];

interface Seat {
  /** The number in the order of joining, used as a cursor for pages of members. */
  readonly no: number;
  role: Role;
  nameCard: string;
}

export type GroupSeed = Pick<ChatGroup, 'groupId' | 'groupNo' | 'groupType' | 'name'> & Partial<ChatGroup>;

const memberPageSize = 100;
const summaryLength = 100;

/** The record of a group. The chat and the backend each return a part of it. */
export class ChatGroup {
  readonly groupId!: string;
  /** The public number of the group. */
  readonly groupNo!: string;
  readonly groupType!: Group['groupType'];
  name!: string;
  faceUrl = '';
  introduction = '';
  notice = '';
  noticeEditor?: Account;
  noticeTime = 0;
  /** The game under which the group is listed publicly, or "". */
  gameId = '';
  addOption: Admission = admission.approval;
  approveOption: Admission = admission.free;
  allMuted = false;
  isDissolved = false;
  private readonly seats = new Map<Account, Seat>();
  /** In seconds. Rejoining does not remove a mute. */
  private readonly mutes = new Map<Account, number>();
  private lastNo = 0;

  constructor(
    private readonly world: World,
    seed: GroupSeed,
  ) {
    Object.assign(this, seed);
  }

  get memberCount(): number {
    return this.seats.size;
  }

  get owner(): Account | undefined {
    return this.withRole(roles.owner)[0];
  }

  /** Owner and administrators. */
  get leaders(): Account[] {
    return [...this.withRole(roles.owner), ...this.withRole(roles.admin)];
  }

  get isListed(): boolean {
    return this.gameId !== '' && this.isOpenToStrangers;
  }

  /** Closed groups are only visible to members. */
  get isOpenToStrangers(): boolean {
    return !this.isDissolved && this.groupType === 'Community' && this.addOption !== admission.closed;
  }

  members = (): Account[] => [...this.seats.keys()];
  has = (account: Account): boolean => this.seats.has(account);
  roleOf = (account: Account): Role | 0 => this.seats.get(account)?.role ?? 0;
  nameCardOf = (account: Account): string => this.seats.get(account)?.nameCard ?? '';

  /** In seconds, 0 if not muted. */
  muteEndOf(account: Account): number {
    const end = this.mutes.get(account) ?? 0;
    return end * 1000 > this.world.now() ? end : 0;
  }

  isMuted = (account: Account): boolean =>
    this.muteEndOf(account) > 0 || (this.allMuted && this.roleOf(account) === roles.member);

  add(account: Account, role: Role = roles.member) {
    this.lastNo += 1;
    this.seats.set(account, { no: this.lastNo, role, nameCard: '' });
  }

  remove(account: Account) {
    this.seats.delete(account);
  }

  setRole(account: Account, role: Role) {
    this.seats.get(account)!.role = role;
    if (role === roles.owner) this.mutes.delete(account);
  }

  setNameCard(account: Account, nameCard: string) {
    this.seats.get(account)!.nameCard = nameCard;
  }

  mute(account: Account, seconds: number) {
    this.mutes.set(account, seconds && Math.floor(this.world.now() / 1000) + seconds);
  }

  /** Owner and administrators first, then in the order of joining. */
  memberPage(cursor: number): { members: Account[]; next: number } {
    const rest = [...this.seats].filter(([, { role, no }]) => role === roles.member && no > cursor);
    const page = rest.slice(0, memberPageSize);
    const members = page.map(([account]) => account);
    return {
      members: cursor ? members : [...this.leaders, ...members],
      next: rest.length > page.length ? page.at(-1)![1].no : 0,
    };
  }

  private withRole(role: Role): Account[] {
    return [...this.seats].filter(([, seat]) => seat.role === role).map(([account]) => account);
  }
}

/** The chat service truncates long texts. */
export function summaryOf(text: string): string {
  const characters = [...text];
  return characters.length > summaryLength ? `${characters.slice(0, summaryLength).join('')}…` : text;
}
