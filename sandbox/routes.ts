import type { Account } from './accounts';
import type { Session } from './sessions';
import type { World } from './world';

/** A request without a session. Fields are read from the query and the body. */
export interface OpenCall {
  world: World;
  /** The whole body or query, for lists and nested objects. */
  sent: Record<string, unknown>;
  text: (name: string) => string;
  texts: (name: string) => string[];
  int: (name: string, fallback?: number) => number;
  flag: (name: string) => boolean;
  /** A path parameter, such as "id" in `/app/orders/:id`. */
  param: (name: string) => string;
}

export interface Call extends OpenCall {
  me: Account;
  session: Session;
}

/** The value as text, "" for objects. */
export const textFrom = (value: unknown): string => (typeof value === 'object' ? '' : String(value ?? ''));

type Handler<C> = (call: C) => unknown;

/** By method and path. A plain handler needs a session. */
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

/** Ends the call with an error. `msg` is shown to the user. */
export function refuse(msg: string, code = 500): never {
  throw new Refusal(msg, code);
}

/** An answer with more fields than `data`. */
export class Reply {
  constructor(readonly fields: Record<string, unknown>) {}
}

/** Answers with a text for the user. */
export const say = (msg: string) => new Reply({ msg, data: null });

/** Answers with one page of `rows`, given by `pageNum` and `pageSize` of the call. */
export function pageOf(rows: readonly unknown[], { int }: OpenCall): Reply {
  const size = int('pageSize', 20);
  const start = (int('pageNum', 1) - 1) * size;
  return new Reply({ rows: rows.slice(start, start + size), total: rows.length });
}
