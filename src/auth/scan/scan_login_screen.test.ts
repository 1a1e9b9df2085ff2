import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { cancelScanLogin, fetchScanLoginRequest } from './scan_login_api';
import { isPending, readScanLoginRequest, ScanLoginState } from './scan_login_request';
import { ScanLoginScreen } from './scan_login_screen';

const { created, confirmed, cancelled, expired, unknown } = ScanLoginState;

let sandbox: Awaited<ReturnType<typeof connectSandbox>>;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn();
});
afterAll(() => sandbox.stop());
beforeEach(() => {
  toasts.current = undefined;
});

/** Opens the page after scanning a new code. */
async function scanDesktop() {
  const { sid } = sandbox.control.showDesktopCode() as { sid: string };
  const scope = new ScreenScope();
  const close = vi.fn(() => scope.close());
  const screen = new ScanLoginScreen(scope, sid, close);
  await screen.load();
  return { sid, screen, close, statusNow: async () => (await fetchScanLoginRequest(sid)).status };
}

test('a double tap confirms the login once, and closing the page afterwards does not cancel it', async () => {
  const { screen, close, statusNow } = await scanDesktop();
  const taps = [screen.confirm(), screen.confirm()];
  screen.cancel();
  expect(close).not.toHaveBeenCalled();
  await Promise.all(taps);
  expect(close.mock.calls).toEqual([[true]]);
  expect(toasts.current?.text).toBe('已确认，桌面端正在登录');
  screen.leave();
  expect(await statusNow()).toBe(confirmed);
});

test('the result of a confirmation is shown even if the user has left the page', async () => {
  const { screen, close, statusNow } = await scanDesktop();
  const confirmation = screen.confirm();
  screen.leave();
  expect(close.mock.calls).toEqual([[false]]);
  await confirmation;
  expect([await statusNow(), toasts.current?.text]).toEqual([confirmed, '已确认，桌面端正在登录']);
});

test('a login can be confirmed even if the clock of the phone is ten minutes ahead', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 });
  const { screen, statusNow } = await scanDesktop();
  await screen.confirm();
  vi.useRealTimers();
  expect(await statusNow()).toBe(confirmed);
});

test('cancelling notifies the waiting desktop', async () => {
  const { screen, close, statusNow } = await scanDesktop();
  screen.cancel();
  expect(close.mock.calls).toEqual([[false]]);
  await vi.waitFor(async () => expect(await statusNow()).toBe(cancelled));
});

test('confirming a cancelled code shows an error and the new state', async () => {
  const { screen, close, sid } = await scanDesktop();
  await cancelScanLogin(sid);
  await screen.confirm();
  expect(toasts.current?.text).toBe('二维码已失效，请在桌面端刷新');
  expect([screen.isConfirming, screen.request?.status]).toEqual([false, cancelled]);
  expect(close).not.toHaveBeenCalled();
});

test('an expired code is not sent to the backend', async () => {
  const { screen, statusNow } = await scanDesktop();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 });
  await screen.confirm();
  screen.leave();
  vi.useRealTimers();
  expect(screen.request?.status).toBe(expired);
  expect(await statusNow()).toBe(created);
});

test.each([
  [{ status: ' CREATED ' }, created, true],
  [{ status: 'created', expireAt: 1_700_000_000 }, created, false],
  [{ status: 'created', expireAt: '4102444800' }, created, true],
  [{ status: 'created', expireAt: 4_102_444_800_000 }, created, true],
  [{ status: 'created', expireAt: 17.5 }, created, true],
  [{ status: 'toString' }, unknown, false],
])('%o is read as %s, still open: %s', (data, status, pending) => {
  const request = readScanLoginRequest(data);
  expect([request.status, isPending(request)]).toEqual([status, pending]);
});
