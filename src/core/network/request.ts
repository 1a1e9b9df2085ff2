import { runApiTask } from './api_error';
import {
  type ApiAnswer,
  type ApiRequest,
  actsForSession,
  bodyOf,
  exchange,
  isGatewayFailure,
  type Method,
  type RequestOptions,
} from './exchange';
import { currentOrigin, nextMove, reprobeOrigins } from './origins';
import { isLoginExpired, restoreSession } from './session_renewal';

/** Sends a request and gives the whole decoded answer. For its envelope and data there is `callApi`. */
export function apiRequest(
  method: Method,
  path: string,
  description: string,
  options: RequestOptions = {},
): Promise<unknown> {
  return runApiTask(description, async () => bodyOf(await deliver({ method, path, ...options })));
}

/** Sends again when the session had expired and is good again. It is renewed for one call at best once. */
async function deliver(request: ApiRequest): Promise<ApiAnswer> {
  let answer = await exchangeSomewhere(request);
  if (!actsForSession(request)) return answer;
  for (let mayRenew = true; isLoginExpired(answer); ) {
    const way = await restoreSession(answer, mayRenew);
    // What another call or window has renewed may have run out since.
    if (way === 'renewed') mayRenew = false;
    answer = await exchangeSomewhere(request);
  }
  return answer;
}

/**
 * Reads go out once more where there is a better way, also when the app finds it while they still wait. A write
 * might be done twice.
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
