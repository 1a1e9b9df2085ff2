import type { Account } from '../accounts';
import type { OpenCall } from '../routes';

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
