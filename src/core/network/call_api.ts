import type { JsonObject } from '../values/readers';
import { type PagedRows, readApiEnvelope, readPagedRows } from './envelope';
import type { Method, RequestOptions } from './exchange';
import { apiRequest } from './request';

/**
 * Calls the backend. `description` names the call in Chinese ("获取用户信息"), for its error messages.
 *
 *     callApi('POST', '/app/follow', '关注用户', { body: { targetUserId } })                 // no result
 *     callApi('GET', '/app/user/query', '查询用户', { query: { id }, read: readUserProfile }) // its data
 *     callApi('GET', '/app/fans', '加载粉丝', { query: { pageNum }, readRow: readFan })       // PagedRows
 */
export function callApi<T>(
  method: Method,
  path: string,
  description: string,
  options: RequestOptions & { read: (data: unknown) => T },
): Promise<T>;
export function callApi<Row>(
  method: Method,
  path: string,
  description: string,
  options: RequestOptions & { readRow: (row: JsonObject) => Row },
): Promise<PagedRows<Row>>;
export function callApi(
  method: Method,
  path: string,
  description: string,
  options?: RequestOptions,
): Promise<void>;
export async function callApi(
  method: Method,
  path: string,
  description: string,
  { read, readRow, ...options }: RequestOptions & Readers = {},
): Promise<unknown> {
  const body = await apiRequest(method, path, description, options);
  const failureText = `${description}失败`;
  if (readRow) return readPagedRows(failureText, readRow, body);
  return readApiEnvelope(failureText, read ?? (() => undefined), body).data;
}

interface Readers {
  read?: (data: unknown) => unknown;
  readRow?: (row: JsonObject) => unknown;
}
