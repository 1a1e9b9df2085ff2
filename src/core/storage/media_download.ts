import { AppError } from '../values/errors';

export interface DownloadOptions {
  /** `total` is 0 if the server does not send it. */
  onProgress?: (received: number, total: number) => void;
}

/** A download fails when no data arrives for this long. */
const SILENCE_TIMEOUT_MS = 120_000;

/** Downloads a file of any size. Throws a DOMException "NetworkError" without a connection. */
export async function downloadFile(url: string, { onProgress }: DownloadOptions = {}): Promise<Blob> {
  const control = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const restartTimeout = () => {
    clearTimeout(timer);
    const giveUp = () => control.abort(new DOMException('The server stopped sending', 'TimeoutError'));
    timer = setTimeout(giveUp, SILENCE_TIMEOUT_MS);
  };
  restartTimeout();
  try {
    // Calls to the backend have priority.
    const response = await fetch(url, { signal: control.signal, cache: 'force-cache', priority: 'low' });
    if (!response.ok) throw new AppError('服务器开小差了，请稍后重试');
    const total = Number(response.headers.get('content-length'));
    let received = 0;
    const meter = new TransformStream<Uint8Array, Uint8Array>({
      transform(chunk, output) {
        restartTimeout();
        received += chunk.length;
        onProgress?.(received, total);
        output.enqueue(chunk);
      },
    });
    return await new Response(response.body?.pipeThrough(meter), { headers: response.headers }).blob();
  } catch (failure) {
    if (failure instanceof AppError || failure instanceof DOMException) throw failure;
    throw new DOMException(String(failure), 'NetworkError');
  } finally {
    clearTimeout(timer);
  }
}
