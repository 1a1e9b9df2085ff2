/*
 * Drives a `WebContainerScreen` without real web pages. `open` builds the screen, and `pageIn`
 * attaches a fake window to a tab's channel and sends the app messages as a page would. Permission
 * prompts appear on the shared navigation stack and decisions are kept in the shared
 * `authorizationStore`, so tests must answer the prompts they cause and must not rely on decisions
 * left by others.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { setActiveAccount } from '@/core/session/active_account';
import { stack } from '@/ui_kit/navigation/stack';
import { ScreenScope } from '@/ui_kit/screen_model';
import type { WebContainerParams } from '../container_params';
import { authorizationStore } from '../permissions/authorization_store';
import { WebContainerScreen } from './web_container_screen';
import type { WebTab } from './web_tab';

const SHOP = 'https://shop.example';
/**
 * Shared by the screens from `open`, so it is cleared before each test.
 */
const close = vi.fn();

const open = (params: Partial<WebContainerParams> = {}) =>
  new WebContainerScreen(
    new ScreenScope(),
    { url: `${SHOP}/start`, ...params },
    { isUncovered: () => true, isLeaving: () => false, close },
  );

/** Simulates a page in the tab's frame and returns a function to call the app from it. */
function pageIn(tab: WebTab) {
  // Serves both as the frame's window and as the default source of messages, so the app can tell
  // this page from other senders.
  const source = { location: { replace: vi.fn() } } as unknown as Window;
  tab.channel.attach({ contentWindow: source, contentDocument: null } as HTMLIFrameElement);
  const call = (name: string, args: unknown[] = [], { origin = SHOP, from = source } = {}) =>
    new Promise<unknown>((answer) => {
      // The promise resolves when the app answers on this port. A message that the app ignores
      // leaves it pending.
      const ports = [{ postMessage: answer } as unknown as MessagePort];
      const event = new Event('message');
      // A plain `Event` accepts these fields by assignment, while those of a `MessageEvent` are
      // read-only.
      dispatchEvent(Object.assign(event, { source: from, origin, data: { name, args }, ports }));
    });
  return { call, loadedAddress: source.location.replace };
}

const program = { icon: '', description: '', restricted: false };

beforeEach(() => {
  close.mockClear();
  // Grants the system permissions, so that only the app's own prompts and rules decide.
  globalThis.nativeShell = {
    call: async (_, method) =>
      method === 'check' ? 'granted' : { camera: 'granted', microphone: 'granted' },
  };
  // Vitest runs the returned function after each test.
  return () => {
    globalThis.nativeShell = undefined;
  };
});

test('closing a tab keeps the current one or selects the one before, and closing the last closes the browser', () => {
  const screen = open();
  screen.openTab(`${SHOP}/b`);
  screen.openTab(`${SHOP}/c`);
  const [a, b, c] = screen.tabs as [WebTab, WebTab, WebTab];
  // The tab opened last is current, so closing `a` must not move the selection, while closing `c`
  // falls back to `b`.
  screen.closeTab(a);
  expect(screen.current).toBe(c);
  screen.closeTab(c);
  expect([screen.tabs, screen.current]).toEqual([[b], b]);
  expect(close).not.toHaveBeenCalled();
  screen.closeTab(b);
  expect(close).toHaveBeenCalledOnce();
});

test('a web page sets the title and host, a mini program keeps the title it was opened with', async () => {
  const told = { address: `${SHOP}/rules`, title: ' 规则 ' };
  const [web, shop] = [open(), open({ title: '商城', miniProgram: program })];
  expect([web.title, web.subtitle]).toEqual(['网页', 'shop.example']);
  // Both screens get the same report, so the different titles come only from how they were opened.
  // The spaces around the title must be trimmed.
  for (const screen of [web, shop]) await pageIn(screen.current).call('hello', [told]);
  expect([web.title, shop.title, shop.subtitle]).toEqual(['规则', '商城', '']);
});

test('a page cannot pretend to be another, neither before nor after leading there', async () => {
  vi.useFakeTimers();
  const screen = open();
  const { call } = pageIn(screen.current);
  const lie = { address: 'https://bank.example/', title: '银行' };
  // The claimed address does not match the origin of the message, so the host stays that of the
  // origin.
  await call('hello', [lie]);
  expect(screen.subtitle).toBe('shop.example');
  await call('hello', [{ address: `${SHOP}/start` }], { origin: 'https://evil.example' });
  expect(screen.subtitle).toBe('evil.example');
  screen.current.loaded();

  // Announcing a destination does not prove arrival. No page reports from there before the load
  // event, so the host ends up empty instead of showing the bank.
  await call('leave', ['https://bank.example/']);
  screen.current.loaded();
  vi.advanceTimersByTime(1000);
  expect(screen.subtitle).toBe('');
  screen.scope.close();
  vi.useRealTimers();
});

test('a page that redirects while it loads does not give its host to the next one', async () => {
  vi.useFakeTimers();
  const screen = open();
  const { call } = pageIn(screen.current);
  await call('hello', [{ address: `${SHOP}/start` }]);
  await call('leave', ['https://evil.example/']);
  // This load event follows `leave`, so it may belong to the next page. The host of the first page
  // must not be kept for it.
  screen.current.loaded();
  vi.advanceTimersByTime(1000);
  expect(screen.subtitle).toBe('');
  screen.scope.close();
  vi.useRealTimers();
});

test('the progress bar also ends if the page reports after the load event', async () => {
  vi.useFakeTimers();
  const screen = open();
  // The load event comes before the report here, the reverse of the order in the other tests.
  screen.current.loaded();
  await pageIn(screen.current).call('hello', [{ address: `${SHOP}/start` }]);
  vi.advanceTimersByTime(1000);
  expect(screen.current.progress).toBe(100);
  screen.scope.close();
  vi.useRealTimers();
});

test('messages from nested frames are ignored', async () => {
  const screen = open();
  const { call } = pageIn(screen.current);
  // Not awaited, because an ignored message gets no answer. The answered call after it shows that
  // the app has had its turn.
  void call('hello', [{ title: '别人' }], { from: window });
  await call('unknown');
  expect(screen.title).toBe('网页');
});

test('a page can open tabs but no other apps, and its calls are rate-limited', async () => {
  // Replaced so that an attempt to leave the app is recorded instead of carried out.
  const leave = vi.spyOn(window.location, 'assign').mockReturnValue();
  const screen = open();
  const { call } = pageIn(screen.current);
  await call('open', ['tel:110']);
  await call('open', [`${SHOP}/b`]);
  expect([leave.mock.calls, screen.tabs.length]).toEqual([[], 2]);
  leave.mockRestore();

  const [page] = screen.tabs as [WebTab];
  // Stops only the performance clock, so that no time passes for the rate limit during the 1000
  // calls.
  vi.useFakeTimers({ toFake: ['performance'] });
  for (let count = 0; count < 1000; count++) void call('page', [{ title: String(count) }]);
  vi.useRealTimers();
  // The title is the number of the last accepted call, so a value below 100 means that at most
  // calls 0 to 99 got through.
  expect(Number(page.title)).toBeLessThan(100);
});

test('the error of a page is shown until another page loads', async () => {
  const { current } = open();
  const { call, loadedAddress } = pageIn(current);
  await call('hello', [{ address: `${SHOP}/gone`, status: 404 }]);
  current.loaded();
  expect(current.failure).toBe('页面不存在（HTTP 404）');
  current.reload();
  // Reloading returns to the address that the page reported, not to `/start`, with which the tab
  // was opened.
  expect(loadedAddress).toHaveBeenCalledWith(`${SHOP}/gone`);
  expect(current.failure).toBe('');
});

// The second address has the app's own origin, so a page from there would not be separated from
// the app by the browser.
test.each(['javascript:alert(1)', `${location.origin}/files/1`])('%s is never loaded in a frame', (url) => {
  const { current } = open({ url });
  expect([current.isFramed, current.failure]).toEqual([false, '该页面不存在，或不支持在应用内打开']);
});

test('a restricted program may only use secure connections', async () => {
  const screen = open({ title: '学院', miniProgram: { ...program, restricted: true } });
  const { call } = pageIn(screen.current);
  expect(await call('leave', ['http://files.example/'])).toBe(false);
  expect(screen.notice).toBe('已阻止受限小程序跳转到非安全连接');
  // An address in the private network range is allowed even without encryption.
  expect(await call('leave', ['http://192.168.1.4/'])).toBe(true);
  const request = { applicationId: '1' };
  expect(await call('kelvaro_open_im', [request], { origin: 'https://other.example' })).toMatchObject({
    error: 'forbidden_origin',
  });
  // In an ordinary web page the same call yields nothing, not even an error.
  expect(await pageIn(open().current).call('kelvaro_open_im', [request])).toBeUndefined();
});

/**
 * Waits for a prompt and answers it in place of the user; without an argument it counts as a
 * refusal. The prompt is also removed, so that the next wait does not find it again.
 */
const answerPrompt = async (answer?: { allowed: boolean; remember: boolean }) => {
  await vi.waitUntil(() => stack.top);
  const top = stack.top!;
  top.close(answer);
  stack.remove(top);
};
/**
 * Lent devices are tied to hidden frames, so their number shows whether access still exists.
 */
const lentFrames = () => document.querySelectorAll<HTMLIFrameElement>('iframe[hidden]');

test('the camera works once allowed, and stops when the permission is revoked', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {}); // happy-dom logs an error because it loads no frames
  setActiveAccount('1'); // without stored decisions from other tests
  const { call } = pageIn(open().current);
  const lent = call('borrow', ['camera']);
  expect(await call('borrow', ['microphone'])).toBeUndefined(); // refused while the first prompt is open
  await answerPrompt({ allowed: true, remember: true });
  await vi.waitUntil(() => lentFrames().length);
  const [frame] = lentFrames();
  // The frame loads nothing here, so its load event is raised by hand before the answer is
  // awaited.
  frame!.onload?.(new Event('load'));
  expect(await lent).toBe(frame!.name);
  // The second request gets the same frame without another prompt.
  expect(await call('borrow', ['camera'])).toBe(frame!.name);
  expect([frame!.allow, frame!.src]).toEqual(['camera', `${SHOP}/kelvaro_page.js`]);

  authorizationStore.clearDecision('shop.example', 'web', 'camera');
  expect(lentFrames()).toHaveLength(0);
});

test('a page that keeps its camera frame from loading loses the camera too when it closes', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const screen = open();
  const lent = pageIn(screen.current).call('borrow', ['camera']);
  await answerPrompt({ allowed: true, remember: false });
  await vi.waitUntil(() => lentFrames().length);
  // The load event was never raised, so the call is still open. Closing must both remove the frame
  // and answer the call.
  screen.scope.close();
  expect(lentFrames()).toHaveLength(0);
  expect(await lent).toBeUndefined();
});

test('remembered permissions are granted to concurrent requests', async () => {
  setActiveAccount('1');
  authorizationStore.setDecisions('shop.example', 'web', ['album'], 'allow');
  const { call } = pageIn(open().current);
  // Both calls start before either is answered. The limit of one prompt at a time must not refuse
  // the second, because the decision is already stored.
  const requests = [call('kelvaro_file_request'), call('kelvaro_file_request')];
  expect(await Promise.all(requests)).toEqual([{ allowed: true }, { allowed: true }]);
  // The store outlives this test, and later ones expect to be prompted for the album.
  authorizationStore.delete('shop.example', 'web');
});

test("prompts show the program's title only for its own origin, and a page without an origin gets no device", async () => {
  const { call } = pageIn(open({ title: '商城', miniProgram: program }).current);
  // Browsers give "null" as the origin of documents without one, and it contains no host to ask
  // for.
  expect(await call('borrow', ['camera'], { origin: 'null' })).toBeUndefined();
  for (const [origin, title] of [
    [SHOP, '商城'],
    ['https://forum.example', ''],
  ] as const) {
    const asked = call('kelvaro_file_request', [], { origin });
    await vi.waitUntil(() => stack.top);
    expect(stack.top!.params).toMatchObject({ name: new URL(origin).hostname, title });
    await answerPrompt();
    await asked;
  }
});

test('a page that has gone away during the prompt gets no access', async () => {
  const { call } = pageIn(open().current);
  const lent = call('borrow', ['camera']);
  await vi.waitUntil(() => stack.top);
  // A report with another address counts as a page change, so the consent given afterwards comes
  // too late.
  await call('hello', [{ address: `${SHOP}/next` }]);
  await answerPrompt({ allowed: true, remember: false });
  expect(await lent).toBeUndefined();
  expect(lentFrames()).toHaveLength(0);
});

test('after repeated refusals a page cannot ask again until the user reloads it', async () => {
  const { current } = open();
  const { call } = pageIn(current);
  for (let time = 0; time < 3; time++) {
    const asked = call('kelvaro_file_request');
    await answerPrompt();
    expect(await asked).toEqual({ allowed: false });
  }
  // The three refusals have used up the limit. No prompt is answered here, so the test would hang
  // if one appeared.
  expect(await call('kelvaro_file_request')).toEqual({ allowed: false });
  current.reload();
  const asked = call('kelvaro_file_request');
  await answerPrompt({ allowed: true, remember: false });
  expect(await asked).toEqual({ allowed: true });
});
