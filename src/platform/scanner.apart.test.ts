import { afterEach, expect, test, vi } from 'vitest';
import { QrCamera } from './scanner';

// The reader needs a real browser. The journey of the scanned login covers it.
vi.mock('zxing-wasm/reader', () => ({ prepareZXingModule: async () => {}, readBarcodes: async () => [] }));

const video = { play: async () => {} } as HTMLVideoElement;

function phoneWith(getUserMedia: () => Promise<MediaStream>) {
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } });
}
afterEach(() => vi.unstubAllGlobals());

test('a camera that starts after the page has closed is stopped at once', async () => {
  const track = { stop: vi.fn() };
  let start = (_: MediaStream) => {};
  phoneWith(() => new Promise((resolve) => (start = resolve)));
  const camera = new QrCamera(() => {});
  const close = camera.film(video);
  close();
  start({ getVideoTracks: () => [track] } as object as MediaStream);
  await vi.waitFor(() => expect(track.stop).toHaveBeenCalledOnce());
  expect(camera.status).toBe('starting');
});

test.each([
  ['NotAllowedError', 'refused'],
  ['NotFoundError', 'missing'],
  ['NotReadableError', 'failed'],
])('a camera that fails with %s counts as %s', async (name, status) => {
  phoneWith(() => Promise.reject(new DOMException('', name)));
  const camera = new QrCamera(() => {});
  camera.film(video);
  await vi.waitFor(() => expect(camera.status).toBe(status));
});
