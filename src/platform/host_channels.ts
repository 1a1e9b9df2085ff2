import { browserAbilities } from './browser_abilities';

/**
 * A native app around the page offers its abilities as `window.nativeShell`, and calls back through
 * `window.callApp`. Tests use the same two doors to stand in for the phone.
 */
export interface NativeShell {
  /** Rejects with an object whose `code` says why; "no_handler" when the shell does not know the method. */
  call(channel: string, method: string, args: unknown): Promise<unknown>;
}

declare global {
  var nativeShell: NativeShell | undefined;
  var callApp: (channel: string, method: string, args?: unknown) => Promise<unknown>;
}

const NO_HANDLER = 'no_handler';

export class HostError extends Error {
  override name = 'HostError';
  constructor(
    readonly code: string,
    message = code,
  ) {
    super(message);
  }

  get isNoHandler() {
    return this.code === NO_HANDLER;
  }
}

/** Asks the native shell alone. Nothing when there is none, or none that knows the method. */
export async function callShell(channel: string, method: string, args: object = {}) {
  try {
    const { nativeShell } = globalThis;
    return nativeShell && { answer: await nativeShell.call(channel, method, args) };
  } catch (error) {
    const { code, message } = error as { code?: unknown; message?: string };
    if (code !== NO_HANDLER) throw new HostError(String(code ?? 'error'), message);
    return undefined;
  }
}

/** Asks the native shell, or the browser for what the shell lacks. Failures are `HostError`s. */
export async function callHost(channel: string, method: string, args: object = {}): Promise<unknown> {
  const told = await callShell(channel, method, args);
  if (told) return told.answer;
  const ability = browserAbilities[`${channel}.${method}`];
  if (!ability) throw new HostError(NO_HANDLER, `${channel} has no ${method}`);
  return ability(args);
}

/** Like `callHost`, for questions that may stay open: a failure of the host counts as no answer. */
export async function askHost(channel: string, method: string, args?: object): Promise<unknown> {
  try {
    return (await callHost(channel, method, args)) ?? undefined;
  } catch (error) {
    if (error instanceof HostError) return undefined;
    throw error;
  }
}

type Handler = (args: unknown) => unknown;
const handlers = new Map<string, Handler>();

/**
 * Answers what the host calls by itself: a tapped notice, an opened link, a new token. While nobody listens
 * the host gets no answer, and can keep a call that must not be lost for later.
 */
export function onHostCall(channel: string, method: string, handler: Handler): () => void {
  const name = `${channel}.${method}`;
  handlers.set(name, handler);
  return () => {
    if (handlers.get(name) === handler) handlers.delete(name);
  };
}

globalThis.callApp = async (channel, method, args) => handlers.get(`${channel}.${method}`)?.(args);
