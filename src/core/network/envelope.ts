import { isJsonObject, type JsonObject, readInt, textOf } from '../values/readers';
import { ApiError } from './api_error';

/*
 * The backend wraps every answer: { code, msg, data }, and pages of a list as { code, msg, rows, total },
 * sometimes with `rows` and `total` inside `data`.
 */

interface ApiEnvelope<T> {
  msg: string;
  data: T;
}

export interface PagedRows<Row> {
  rows: Row[];
  /** The number of rows on all pages. */
  total: number;
}

export function requireJsonObject(value: unknown, message = '数据格式异常'): JsonObject {
  if (!isJsonObject(value)) throw new ApiError(message);
  return value;
}

/** A list may be empty but not missing. */
export function requireJsonList(value: unknown, message: string): unknown[] {
  if (!Array.isArray(value)) throw new ApiError(message);
  return value;
}

/** Checks an answer's envelope and reads its data. `failureText` is for errors without a message. */
export function readApiEnvelope<T>(
  failureText: string,
  read: (data: unknown) => T,
  body: unknown,
): ApiEnvelope<T> {
  const envelope = requireJsonObject(body, failureText);
  const msg = textOf(envelope.msg);
  const code = readInt(envelope.code, -1);
  if (!isSuccess(code)) throw new ApiError(msg || failureText, { code });
  return { msg, data: readPart(() => read(envelope.data), `${failureText}：data 格式异常`) };
}

/** Reads one page of a list. One invalid row fails the whole page. */
export function readPagedRows<Row>(
  failureText: string,
  readRow: (row: JsonObject) => Row,
  body: unknown,
): PagedRows<Row> {
  const envelope = requireJsonObject(body, failureText);
  if (!isSuccess(readInt(envelope.code, -1))) throw new ApiError(textOf(envelope.msg) || failureText);

  const page =
    'rows' in envelope ? envelope : requireJsonObject(envelope.data, `${failureText}：分页 data 格式异常`);
  if (!Array.isArray(page.rows)) throw new ApiError(`${failureText}：rows 格式异常`);
  const rows = page.rows.map((row) => {
    const object = requireJsonObject(row, `${failureText}：rows 包含无效数据`);
    return readPart(() => readRow(object), `${failureText}：rows 数据格式异常`);
  });
  const total = readInt(page.total ?? rows.length, -1);
  if (total < 0) throw new ApiError(`${failureText}：total 格式异常`);
  return { rows, total };
}

const isSuccess = (code: number) => code === 0 || code === 200;

function readPart<T>(read: () => T, message: string): T {
  try {
    return read();
  } catch (cause) {
    throw cause instanceof ApiError ? cause : new ApiError(message, { cause });
  }
}
