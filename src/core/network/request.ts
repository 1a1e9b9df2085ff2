import { runApiTask } from './api_error';
import {
  type ApiAnswer,
  type ApiRequest,
  bodyOf,
  exchange,
  isGatewayFailure,
  type Method,
  type RequestOptions,
  usesSession,
} from './exchange';
import { currentOrigin, nextMove, reprobeOrigins } from './origins';
import { isLoginExpired, restoreSession } from './session_renewal';

/** Sends a request and returns the whole decoded answer. `callApi` also unwraps the envelope. */
export function apiRequest(
  method: Method,
  path: string,
  description: string,
  options: RequestOptions = {},
): Promise<unknown> {
  return runApiTask(description, async () => bodyOf(await deliver({ method, path, ...options })));
}

/** Renews an expired session at most once per call, and sends the request again. */
async function deliver(request: ApiRequest): Promise<ApiAnswer> {
  let answer = await exchangeSomewhere(request);
  if (!usesSession(request)) return answer;
  for (let mayRenew = true; isLoginExpired(answer); ) {
    const restored = await restoreSession(answer, mayRenew);
    // A session that another call or window renewed may have expired since, so it does not count.
    if (restored === 'renewed') mayRenew = false;
    answer = await exchangeSomewhere(request);
  }
  return answer;
}

/**
 * Retries a read on another origin if the current one fails, or if the app switches while it is waiting.
 * Changes are sent once, since they might be made twice. `ifLost` of `callApi` decides whether to repeat them.
 */
async function exchangeSomewhere(request: ApiRequest): Promise<ApiAnswer> {
  if (request.method !== 'GET') return exchange(request);
  const origin = currentOrigin();
  const first = exchange(request);
  const isBroken = first.then(isGatewayFailure, (failure) => failure instanceof DOMException);
  const move = nextMove();
  const mustLeave = await Promise.race([isBroken, move.happened]);
  move.forget();
  if (mustLeave && currentOrigin() === origin) await reprobeOrigins();
  if (!mustLeave || currentOrigin() === origin) return first;
  return exchange(request).catch(() => first);
}
