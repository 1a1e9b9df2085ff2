/*
 * Tests one-tap login through the whole LoginPage, with fetch answered from a table and the native
 * shell replaced by three mocks. In each test prepare stands for the carrier's check,
 * openCarrierPage for the user's answer on its page, and dismiss for closing it from outside.
 * Results are judged by which form is open and how often the carrier's page was opened.
 */
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { appearance } from '@/core/config/appearance';
import { parseRuntimeConfig } from '@/core/config/runtime_config';
import { LoginPage } from '../login/login_page';

vi.mock('@/ui_kit/inputs/form_backdrop', () => ({ FormBackdrop: () => null }));

const SETTINGS = {
  baseUrl: 'http://backend.test',
  baseUrlProbePath: '/health',
  androidClientId: 'android',
  iosClientId: 'ios',
  rsaPublicKeyBase64: 'key',
};
const BACKEND: Record<string, object> = {
  '/auth/code': { captchaEnabled: false },
  '/auth/register/config': { registerUser: true },
  '/auth/number-auth/config': { enabled: true, sdkSecret: 'secret' },
};
/**
 * Paths missing from the table succeed with null data.
 */
const answer = async (url: string) =>
  Response.json({ code: 200, data: BACKEND[new URL(url).pathname] ?? null });

const prepare = vi.fn();
const openCarrierPage = vi.fn();
const dismiss = vi.fn();

beforeAll(() => appearance.loadThemeMode());
beforeEach(() => {
  // The appearance object is shared between the tests, and some of them switch it to dark.
  appearance.setThemePreference('light');
  parseRuntimeConfig(JSON.stringify(SETTINGS));
  vi.stubGlobal('fetch', answer);
  // Elements have no size in tests.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(20, 300, 350, 50));
  prepare.mockReset().mockReturnValue({ available: true, carrier: 'CMCC' });
  openCarrierPage.mockReset();
  const methods: Record<string, (args: unknown) => unknown> = { prepare, login: openCarrierPage, dismiss };
  // A method without a mock resolves to undefined.
  globalThis.nativeShell = { call: async (_channel, method, args) => methods[method]?.(args) };
});
afterEach(() => {
  cleanup();
  globalThis.nativeShell = undefined;
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** Waits for a form. All forms are rendered, and all but one are inert. */
const formOpens = (title: string) =>
  vi.waitFor(() => expect(screen.getByRole('heading', { name: title }).closest('[inert]')).toBeNull());

test.each([
  [{ outcome: 'action', action: 'password' }, '账号密码登录'],
  [{ outcome: 'switched' }, '手机验证码登录/注册'],
  [{ outcome: 'failed', code: '600015' }, '手机验证码登录/注册'],
  [{ outcome: 'cancelled' }, '使用本机号码登录'],
])('the carrier’s page opens by itself, and %j leads to “%s”', async (result, title) => {
  // Each answer also carries a ticked agreement, which must reach the checkboxes of all forms,
  // whichever form opens.
  openCarrierPage.mockResolvedValue({ ...result, privacyChecked: true });
  render(<LoginPage close={vi.fn()} />);
  await formOpens(title);
  expect(openCarrierPage).toHaveBeenCalledOnce();
  expect(screen.getAllByRole<HTMLInputElement>('checkbox').every((box) => box.checked)).toBe(true);
});

test('a change of theme reopens the carrier’s page', async () => {
  // The first page stays open until dismiss is called, as a real one would. The change to dark
  // triggers that call, the page reports "dismissed", and the second opening answers with the
  // password action.
  const isClosed = new Promise<object>((close) => {
    dismiss.mockImplementation(() => close({ outcome: 'cancelled', code: 'dismissed' }));
  });
  openCarrierPage.mockReturnValueOnce(isClosed).mockReturnValue({ outcome: 'action', action: 'password' });
  render(<LoginPage close={vi.fn()} />);
  await vi.waitFor(() => expect(openCarrierPage).toHaveBeenCalledOnce());
  appearance.setThemePreference('dark');
  await formOpens('账号密码登录');
  expect(openCarrierPage).toHaveBeenCalledTimes(2);
});

test('the carrier’s page uses the new theme if it changes while the page is prepared', async () => {
  // The new theme is applied with a delay.
  document.startViewTransition = ((apply: () => void) => setTimeout(apply, 50)) as never;
  // Measuring happens while the page's description is being built, so the theme changes after
  // NumberLogin noted it and before the description is used.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(() => {
    appearance.setThemePreference('dark');
    return new DOMRect(20, 300, 350, 50);
  });
  openCarrierPage.mockReturnValue({ outcome: 'action', action: 'password' });
  render(<LoginPage close={vi.fn()} />);
  await formOpens('账号密码登录');
  Reflect.deleteProperty(document, 'startViewTransition');
  // The description made for the light theme must be dropped: the page opens just once, already
  // dark.
  expect(openCarrierPage.mock.calls).toEqual([[expect.objectContaining({ lightStatusBar: false })]]);
});

// The first code has advice in the table; 999 has none and gets the general sentence.
test.each([
  ['600008', '移动数据未开启，请打开移动数据后重试'],
  ['999', '请开启移动数据后重试，或使用手机号验证码登录'],
])('after the carrier error %s the user can retry', async (code, reason) => {
  prepare.mockReturnValue({ available: false, code });
  render(<LoginPage close={vi.fn()} />);
  expect(await screen.findByText(reason)).toBeTruthy();
  // The retry now succeeds, so the carrier's page opens by itself. Cancelling it leaves the user
  // on the one-tap form.
  prepare.mockReturnValue({ available: true });
  openCarrierPage.mockReturnValue({ outcome: 'cancelled' });
  screen.getByText('重新检测').click();
  await formOpens('使用本机号码登录');
});
