import type { Account } from '../accounts';
import type { OpenCall } from '../routes';
import type { World } from '../world';

/** What a handler gets to know about a call of the chat service. */
export interface ChatCall extends Pick<OpenCall, 'world' | 'sent' | 'text' | 'int' | 'flag'> {
  me: Account;
  /** Stays the same when a client asks again because the answer got lost. */
  id: string;
  texts: (name: string) => string[];
}

/**
 * The name is that of the call in `chatSdk`. What a handler gives becomes `data`; `refuse('text', code)` of
 * `routes.ts` ends the call with that code. Handlers never wait, so everything one call changes and tells
 * stands in one step.
 */
export type ChatCalls = Record<string, (call: ChatCall) => unknown>;

/** Who speaks: a person, or one of `platformSenders`. */
export type Sender = Pick<Account, 'imUserId' | 'nickname' | 'avatar'>;

/** What the gateway asks about people. */
export interface ChatPeople {
  /** The name that somebody gave another, "" for none. */
  remarkOf(world: World, owner: Account, other: Account): string;
  hasBlocked(world: World, owner: Account, other: Account): boolean;
  areMutual(world: World, one: Account, other: Account): boolean;
  /** Somebody came online or left; `gatewayIn(world).isOnline` tells which. */
  presenceChanged(world: World, account: Account): void;
}

/** What the gateway asks about a group. */
export interface ChatRoom {
  groupId: string;
  /** "AVChatRoom" keeps no history. */
  groupType: string;
  name: string;
  faceUrl: string;
  has(account: Account): boolean;
  members(): Iterable<Account>;
  memberCount: number;
  nameCardOf(account: Account): string;
  /** Whether this member may say nothing now. */
  isMuted(account: Account): boolean;
}

export interface ChatGroups {
  /** A group that was dissolved is still found, without members. */
  find(world: World, groupId: string): ChatRoom | undefined;
}
