import type { Account } from './accounts';
import type { Session } from './sessions';
import type { World } from './world';

/** What a route gets to know about a call. Fields come from the query or from the body, whichever was sent. */
export interface OpenCall {
  world: World;
  /** The whole body or query, for lists and nested objects. */
  sent: Record<string, unknown>;
  text: (name: string) => string;
  texts: (name: string) => string[];
  int: (name: string, fallback?: number) => number;
  flag: (name: string) => boolean;
  /** The part of the path that a route names with a colon: `/app/orders/:id`. */
  param: (name: string) => string;
}

export interface Call extends OpenCall {
  me: Account;
  session: Session;
}

/** What somebody sent as a text. An object is none. */
export const textFrom = (value: unknown): string => (typeof value === 'object' ? '' : String(value ?? ''));

type Handler<C> = (call: C) => unknown;

/** The key is method and path. A plain handler is for people who are signed in. */
export type Routes = Record<string, Handler<Call> | OpenRoute>;

export class OpenRoute {
  constructor(readonly handle: Handler<OpenCall>) {}
}

/** A route that needs no session. */
export const anyone = (handle: Handler<OpenCall>) => new OpenRoute(handle);

export class Refusal extends Error {
  constructor(
    message: string,
    readonly code: number,
  ) {
    super(message);
  }
}

/** Ends the call; `msg` is what the user reads. */
export function refuse(msg: string, code = 500): never {
  throw new Refusal(msg, code);
}

/** An answer that is more than its `data`. */
export class Reply {
  constructor(readonly fields: Record<string, unknown>) {}
}

/** Answers with a text for the user. */
export const say = (msg: string) => new Reply({ msg, data: null });

/** Answers one page of `rows`, as `pageNum` and `pageSize` ask for. */
export function pageOf(rows: readonly unknown[], { int }: OpenCall): Reply {
  const size = int('pageSize', 20);
  const start = (int('pageNum', 1) - 1) * size;
  return new Reply({ rows: rows.slice(start, start + size), total: rows.length });
}
