/** One request as it goes over the wire. */
export interface WireRequest {
  method: string;
  url: string;
  headers: Record<string, string>;
  body?: string | FormData;
  /** Milliseconds until the whole answer has to be there. */
  timeout: number;
  onProgress?: (sent: number, total: number) => void;
}

export interface WireAnswer {
  status: number;
  text: string;
}

/**
 * Gives the answer, whatever its status. Without one it fails with a DOMException "TimeoutError" or
 * "NetworkError".
 */
export function transmit(request: WireRequest): Promise<WireAnswer> {
  // Only XMLHttpRequest tells how much of a body was sent.
  return request.onProgress && 'XMLHttpRequest' in globalThis
    ? transmitWithProgress(request)
    : transmitPlain(request);
}

async function transmitPlain({ url, timeout, ...request }: WireRequest): Promise<WireAnswer> {
  try {
    const response = await fetch(url, {
      ...request,
      signal: AbortSignal.timeout(timeout),
      cache: 'no-store',
    });
    return {
      status: response.status,
      text: await response.text(),
    };
  } catch (failure) {
    if (failure instanceof DOMException && failure.name === 'TimeoutError') throw failure;
    throw new DOMException(String(failure), 'NetworkError');
  }
}

function transmitWithProgress({
  method,
  url,
  headers,
  body,
  timeout,
  onProgress,
}: WireRequest): Promise<WireAnswer> {
  return new Promise((resolve, reject) => {
    const call = new XMLHttpRequest();
    call.open(method, url);
    for (const [name, value] of Object.entries(headers)) call.setRequestHeader(name, value);
    call.timeout = timeout;
    call.upload.onprogress = ({ loaded, total }) => onProgress?.(loaded, total);
    call.onload = () =>
      resolve({
        status: call.status,
        text: call.responseText,
      });
    call.ontimeout = () => reject(new DOMException('No answer in time', 'TimeoutError'));
    call.onerror = () => reject(new DOMException('No connection', 'NetworkError'));
    call.send(body);
  });
}
