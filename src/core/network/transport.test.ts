import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { transmit } from './transport';

/** The parts of XMLHttpRequest that an upload uses. */
class FakeRequest {
  static last: FakeRequest;
  upload: { onprogress?: (event: { loaded: number; total: number }) => void } = {};
  onload?: () => void;
  onloadend?: () => void;
  status = 200;
  responseText = 'stored';
  open() {}
  setRequestHeader() {}
  getResponseHeader = () => null;
  send() {
    FakeRequest.last = this;
  }
  abort = vi.fn();
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('XMLHttpRequest', FakeRequest);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const upload = () =>
  transmit({ method: 'POST', url: '/files', headers: {}, body: new FormData(), timeout: 1000 });

test('an upload times out only when it stops making progress', async () => {
  const slow = upload();
  for (let loaded = 1; loaded <= 5; loaded++) {
    vi.advanceTimersByTime(900);
    FakeRequest.last.upload.onprogress!({ loaded, total: 5 });
  }
  FakeRequest.last.onload!();
  FakeRequest.last.onloadend!();
  expect(await slow).toMatchObject({ text: 'stored' });

  const stuck = expect(upload()).rejects.toMatchObject({ name: 'TimeoutError' });
  vi.advanceTimersByTime(1000);
  await stuck;
  expect(FakeRequest.last.abort).toHaveBeenCalledOnce();
});
