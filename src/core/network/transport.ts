import { syncClock } from '../values/backend_time';

interface WireRequest {
  method: string;
  url: string;
  headers: Record<string, string>;
  body?: string | FormData;
  /**
   * Milliseconds until the whole answer must have arrived. An upload may take longer while it makes progress.
   */
  timeout: number;
  onProgress?: (sent: number, total: number) => void;
  /** Ends an upload. */
  signal?: AbortSignal;
}

export interface WireAnswer {
  status: number;
  text: string;
}

/**
 * Returns the answer with any status. Throws a DOMException "TimeoutError" or "NetworkError" if there is
 * none.
 */
export function transmit(request: WireRequest): Promise<WireAnswer> {
  // Only XMLHttpRequest reports upload progress.
  return request.body instanceof FormData && 'XMLHttpRequest' in globalThis
    ? transmitFiles(request)
    : transmitPlain(request);
}

async function transmitPlain({ url, timeout, ...request }: WireRequest): Promise<WireAnswer> {
  try {
    const response = await fetch(url, {
      ...request,
      signal: AbortSignal.timeout(timeout),
      cache: 'no-store',
    });
    syncClock(response.headers.get('Date'));
    return {
      status: response.status,
      text: await response.text(),
    };
  } catch (failure) {
    if (failure instanceof DOMException && failure.name === 'TimeoutError') throw failure;
    throw new DOMException(String(failure), 'NetworkError');
  }
}

function transmitFiles({
  method,
  url,
  headers,
  body,
  timeout,
  onProgress,
  signal,
}: WireRequest): Promise<WireAnswer> {
  return new Promise((resolve, reject) => {
    const call = new XMLHttpRequest();
    call.open(method, url);
    for (const [name, value] of Object.entries(headers)) call.setRequestHeader(name, value);
    let silence: ReturnType<typeof setTimeout> | undefined;
    const waitAnew = () => {
      clearTimeout(silence);
      silence = setTimeout(() => {
        reject(new DOMException('No answer in time', 'TimeoutError'));
        call.abort();
      }, timeout);
    };
    call.upload.onprogress = ({ loaded, total }) => {
      waitAnew();
      onProgress?.(loaded, total);
    };
    call.onprogress = waitAnew;
    call.onloadend = () => clearTimeout(silence);
    call.onload = () =>
      resolve({
        status: call.status,
        text: call.responseText,
      });
    call.onerror = () => reject(new DOMException('No connection', 'NetworkError'));
    call.onabort = () => reject(new DOMException('Upload ended', 'AbortError'));
    signal?.addEventListener('abort', () => call.abort());
    waitAnew();
    call.send(body);
  });
}
