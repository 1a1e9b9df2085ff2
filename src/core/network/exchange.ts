import { configText } from '../config/runtime_config';
import { standsAside } from '../session/active_account';
import { session } from '../session/session';
import { sessionChanged } from '../session/session_scope';
import { objectOf, textOf } from '../values/readers';
import { ApiError } from './api_error';
import { readJson, writeJson } from './json';
import { currentOrigin, reprobeOrigins } from './origins';
import { transmit, type WireAnswer } from './transport';

export type Method = 'GET' | 'POST' | 'PUT' | 'DELETE';

export interface RequestOptions {
  /** Entries without a value are left out. */
  query?: Record<string, string | number | boolean | null | undefined>;
  /** JSON, or a form with files. */
  body?: unknown;
  /** For bodies with passwords and other secrets. */
  encryptRequest?: boolean;
  encryptResponse?: boolean;
  /** Sends the access token and renews an expired session; unless it says false. */
  withAuth?: boolean;
  /** Acts for another account than the signed-in one. This token is not renewed. */
  token?: string;
  /** In milliseconds. */
  timeout?: number;
  onProgress?: (sent: number, total: number) => void;
}

export interface ApiRequest extends RequestOptions {
  method: Method;
  path: string;
}

export interface ApiAnswer {
  status: number;
  /** Decoded JSON, or the text as it came when it is none. */
  body: unknown;
  /** The access token that the request was sent with. */
  token?: string;
}

const TIMEOUT = 20_000;

/** The sign-in page shows sooner without it. It comes over the same connection as everything else. */
const loadEncryption = () =>
  import('./body_encryption').catch((failure) => {
    throw new DOMException(String(failure), 'NetworkError');
  });

/**
 * Sends a request to the present origin, once, and gives the answer whatever its status. An origin that does not
 * work is left for the next ones.
 */
export async function exchange(request: ApiRequest): Promise<ApiAnswer> {
  const { method, path, query = {}, timeout = TIMEOUT, onProgress } = request;
  const isForSession = actsForSession(request);
  if (isForSession) await session.loadSessionTokens();
  const token = isForSession ? session.accessToken : request.token;
  const { body, headers, key } = await pack(request);
  if (isForSession && standsAside()) throw sessionChanged();
  if (token) headers.Authorization = `Bearer ${token}`;
  const url = currentOrigin() + path + queryText(query);
  const answer = await transmit({ method, url, headers, body, timeout, onProgress }).catch((failure) => {
    void reprobeOrigins();
    throw failure;
  });
  if (isGatewayFailure(answer)) void reprobeOrigins();
  return { status: answer.status, body: await unpack(answer, key), token };
}

export const actsForSession = ({ withAuth = true, token }: ApiRequest) => withAuth && token === undefined;

/** The gateway answers, and the backend behind it does not. */
export const isGatewayFailure = ({ status }: { status: number }): boolean => status >= 502 && status <= 504;

/** Gives the body of a successful answer; fails with what the backend says otherwise. */
export function bodyOf({ status, body }: ApiAnswer): unknown {
  if (status >= 200 && status < 300) return body;
  const message = textOf(objectOf(body).msg);
  throw new ApiError(message || '服务器开小差了，请稍后重试', { httpStatus: status });
}

/** The body as it travels, the headers that explain it, and the key of this one request if it has secrets. */
async function pack({ body, encryptRequest, encryptResponse }: ApiRequest) {
  const headers: Record<string, string> = { clientid: configText('androidClientId') };
  // The browser writes the type of a form itself, because it makes up the boundary.
  if (!(body instanceof FormData)) headers['Content-Type'] = 'application/json;charset=utf-8';
  const text = body === undefined || body instanceof FormData ? body : writeJson(body);
  if (!encryptRequest && !encryptResponse) return { headers, key: '', body: text };

  const { encryptText, newSessionKey, wrapSessionKey } = await loadEncryption();
  const key = newSessionKey();
  headers['encrypt-key'] = wrapSessionKey(key, configText('rsaPublicKeyBase64'));
  if (encryptResponse) headers['response-encrypt'] = 'request-key';
  if (!encryptRequest || text === undefined) return { headers, key, body: text };

  if (text instanceof FormData) throw new Error('A form cannot be encrypted');
  headers.isEncrypt = 'true';
  return { headers, key, body: encryptText(text, key) };
}

/** An answer that was to be encrypted may still come in plain JSON, for instance a refusal. */
async function unpack({ text }: WireAnswer, key: string): Promise<unknown> {
  const body = readJsonOrText(text);
  if (!key || !text || body !== text) return body;
  const { decryptText } = await loadEncryption();
  try {
    return readJson(decryptText(text, key));
  } catch {
    return text; // The status may still say enough.
  }
}

function readJsonOrText(text: string): unknown {
  try {
    return readJson(text);
  } catch {
    return text;
  }
}

function queryText(query: NonNullable<RequestOptions['query']>): string {
  const entries = Object.entries(query).filter(([, value]) => value !== undefined && value !== null);
  return entries.length
    ? `?${new URLSearchParams(entries.map(([name, value]) => [name, String(value)]))}`
    : '';
}
