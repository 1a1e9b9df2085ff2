import type { Account } from '../accounts';
import type { OpenCall } from '../routes';

/** The arguments of a handler. */
export interface ChatCall extends Pick<OpenCall, 'world' | 'sent' | 'text' | 'int' | 'flag'> {
  me: Account;
  /** Stays the same when a client retries the call. */
  id: string;
  texts: (name: string) => string[];
}

/**
 * Handlers by the name of the call in `chatSdk`. The returned value becomes `data`. `refuse('text', code)` of
 * `routes.ts` ends the call with that code. Handlers are synchronous, so each call is atomic.
 */
export type ChatCalls = Record<string, (call: ChatCall) => unknown>;

/** A person, or one of `platformSenders`. */
export type Sender = Pick<Account, 'imUserId' | 'nickname' | 'avatar'>;
