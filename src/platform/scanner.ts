import { makeAutoObservable } from 'mobx';

/** Pixels. Small codes in large photos are still found at this size, and reading stays fast. */
const MAX_SIDE = 2000;
const SCAN_INTERVAL_MS = 100;

type ReadCodes = typeof import('zxing-wasm/reader').readBarcodes;

let reader: Promise<ReadCodes> | undefined;

/** Loaded on demand, since it is half a megabyte. Retried after a failure. */
function loadReader(): Promise<ReadCodes> {
  reader ??= fetchReader().catch((error) => {
    reader = undefined;
    throw error;
  });
  return reader;
}

async function fetchReader(): Promise<ReadCodes> {
  const [{ prepareZXingModule, readBarcodes }, { default: address }] = await Promise.all([
    import('zxing-wasm/reader'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ]);
  // By default the library downloads its code from a public server.
  await prepareZXingModule({ overrides: { locateFile: () => address }, fireImmediately: true });
  return readBarcodes;
}

/** The text of the first QR code in a picture or in a video's current frame. Blank codes are ignored. */
export async function readQr(picture: Blob | HTMLVideoElement): Promise<string | undefined> {
  const [readCodes, pixels] = await Promise.all([loadReader(), pixelsOf(picture)]);
  const codes = await readCodes(pixels, { formats: ['QRCode'], textMode: 'Plain' });
  return codes.map(({ text }) => text.trim()).find(Boolean);
}

async function pixelsOf(picture: Blob | HTMLVideoElement): Promise<ImageData> {
  const bitmap = await createImageBitmap(picture);
  const scale = Math.min(1, MAX_SIDE / Math.max(bitmap.width, bitmap.height));
  const width = Math.max(1, Math.round(bitmap.width * scale));
  const height = Math.max(1, Math.round(bitmap.height * scale));
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  context.drawImage(bitmap, 0, 0, width, height);
  bitmap.close();
  return context.getImageData(0, 0, width, height);
}

/** Does not need the permission. */
export async function hasCamera(): Promise<boolean> {
  const devices = (await navigator.mediaDevices?.enumerateDevices()) ?? [];
  return devices.some(({ kind }) => kind === 'videoinput');
}

export type ScannerStatus = 'starting' | 'running' | 'refused' | 'missing' | 'failed';

/** Reads QR codes with the rear camera. */
export class QrCamera {
  status: ScannerStatus = 'starting';
  torch: 'unavailable' | 'off' | 'on' = 'unavailable';
  private track: MediaStreamTrack | undefined;

  constructor(private readonly onCode: (text: string) => void) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** The `ref` of the preview. The camera is on only while the preview is on the page. */
  film(video: HTMLVideoElement) {
    const visit = new AbortController();
    this.run(video, visit.signal).catch((error) => {
      if (visit.signal.aborted) return;
      visit.abort();
      this.status = statusAfter(error);
    });
    return () => visit.abort();
  }

  async toggleTorch() {
    if (this.status !== 'running' || this.torch === 'unavailable') return;
    const torch = this.torch === 'off';
    await this.track?.applyConstraints({ advanced: [{ torch } as MediaTrackConstraintSet] });
    this.torch = torch ? 'on' : 'off';
  }

  private async run(video: HTMLVideoElement, signal: AbortSignal) {
    this.status = 'starting';
    this.torch = 'unavailable';
    // Loads the reader while the camera starts.
    loadReader().catch(() => undefined);
    const track = await openRearCamera();
    // The page may have closed meanwhile.
    if (signal.aborted) return track.stop();
    signal.addEventListener('abort', () => track.stop());

    this.track = track;
    video.srcObject = new MediaStream([track]);
    await video.play();
    if (signal.aborted) return;
    this.status = 'running';
    const { torch } = track.getCapabilities() as { torch?: boolean };
    if (torch) this.torch = 'off';
    await this.watch(video, signal);
  }

  private async watch(video: HTMLVideoElement, signal: AbortSignal) {
    while (!signal.aborted) {
      if (this.track?.readyState === 'ended') throw new Error('The camera was unplugged or taken away');
      const text = await readQr(video);
      if (text && !signal.aborted) this.onCode(text);
      await new Promise((resolve) => setTimeout(resolve, SCAN_INTERVAL_MS));
    }
  }
}

async function openRearCamera(): Promise<MediaStreamTrack> {
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
  });
  return stream.getVideoTracks()[0]!;
}

function statusAfter(error: unknown): ScannerStatus {
  const name = error instanceof Error ? error.name : '';
  if (name === 'NotAllowedError') return 'refused';
  // Browsers offer no cameras to pages without https.
  return name === 'NotFoundError' || !navigator.mediaDevices ? 'missing' : 'failed';
}
