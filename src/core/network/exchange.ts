import { configText } from '../config/runtime_config';
import { isAccountOutdated } from '../session/active_account';
import { session } from '../session/session';
import { sessionChanged } from '../session/session_scope';
import { objectOf, textOf } from '../values/readers';
import { ApiError } from './api_error';
import { readJson, writeJson } from './json';
import { currentOrigin, reprobeOrigins } from './origins';
import { transmit, type WireAnswer } from './transport';

export type Method = 'GET' | 'POST' | 'PUT' | 'DELETE';

export interface RequestOptions {
  /** Null and undefined entries are left out. */
  query?: Record<string, string | number | boolean | null | undefined>;
  /** JSON, or a `FormData` with files. */
  body?: unknown;
  /** For bodies with passwords and other secrets. */
  encryptRequest?: boolean;
  encryptResponse?: boolean;
  /** Whether to send the access token and renew an expired session. True by default. */
  withAuth?: boolean;
  /** Uses another account's token, which is not renewed. */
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
  /** Decoded JSON, or the raw text if it is not JSON. */
  body: unknown;
  /** The access token that the request was sent with. */
  token?: string;
}

const DEFAULT_TIMEOUT_MS = 20_000;

/** Loaded on demand, for a smaller sign-in page. A failed import counts as a network error. */
const loadEncryption = () =>
  import('./body_encryption').catch((failure) => {
    throw new DOMException(String(failure), 'NetworkError');
  });

/** Sends a request once to the current origin and returns the answer with any status. */
export async function exchange(request: ApiRequest): Promise<ApiAnswer> {
  const { method, path, query = {}, timeout = DEFAULT_TIMEOUT_MS, onProgress } = request;
  const isForSession = usesSession(request);
  if (isForSession) await session.loadSessionTokens();
  const token = isForSession ? session.accessToken : request.token;
  const { body, headers, key } = await pack(request);
  if (isForSession && isAccountOutdated()) throw sessionChanged();
  if (token) headers.Authorization = `Bearer ${token}`;
  const url = currentOrigin() + path + queryText(query);
  const answer = await transmit({ method, url, headers, body, timeout, onProgress }).catch((failure) => {
    void reprobeOrigins();
    throw failure;
  });
  if (isGatewayFailure(answer)) void reprobeOrigins();
  return { status: answer.status, body: await unpack(answer, key), token };
}

export const usesSession = ({ withAuth = true, token }: ApiRequest) => withAuth && token === undefined;

/** Whether the gateway answered because the backend behind it did not. */
export const isGatewayFailure = ({ status }: { status: number }): boolean => status >= 502 && status <= 504;

/** Returns the body of a successful answer; otherwise throws the backend's error. */
export function bodyOf({ status, body }: ApiAnswer): unknown {
  if (status >= 200 && status < 300) return body;
  const message = textOf(objectOf(body).msg);
  throw new ApiError(message || '服务器开小差了，请稍后重试', { httpStatus: status });
}

/** The encoded body, its headers, and the key if the request has secrets. */
async function pack({ body, encryptRequest, encryptResponse }: ApiRequest) {
  const headers: Record<string, string> = { clientid: configText('androidClientId') };
  // The browser must set the type of a form itself, since it chooses the boundary.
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

/** Even when encryption was requested, errors may come as plain JSON. */
async function unpack({ text }: WireAnswer, key: string): Promise<unknown> {
  const body = readJsonOrText(text);
  if (!key || !text || body !== text) return body;
  const { decryptText } = await loadEncryption();
  try {
    return readJson(decryptText(text, key));
  } catch {
    return text; // The status may be enough for the caller.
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
