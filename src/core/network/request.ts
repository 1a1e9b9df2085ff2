import { runApiTask } from './api_error';
import {
  type ApiAnswer,
  type ApiRequest,
  bodyOf,
  exchange,
  type Method,
  type RequestOptions,
} from './exchange';
import { currentOrigin, reprobeOrigins } from './origins';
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
  if (request.withAuth === false) return answer;
  for (let mayRenew = true; isLoginExpired(answer); ) {
    const way = await restoreSession(answer, mayRenew);
    // What another call or window has renewed may have run out since.
    if (way === 'renewed') mayRenew = false;
    answer = await exchangeSomewhere(request);
  }
  return answer;
}

/** Reads that found no connection try once more where there is one. A write might be done twice. */
async function exchangeSomewhere(request: ApiRequest): Promise<ApiAnswer> {
  const origin = currentOrigin();
  try {
    return await exchange(request);
  } catch (failure) {
    if (request.method !== 'GET' || !(failure instanceof DOMException)) throw failure;
    await reprobeOrigins();
    if (currentOrigin() === origin) throw failure;
    return exchange(request).catch(() => {
      throw failure;
    });
  }
}
