import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accounts } from '@/core/session/accounts';
import { pageLoad } from '@/core/session/active_account';
import { session } from '@/core/session/session';
import { activeAccountId } from '@/core/storage/cache_store';
import { connectSandbox, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { LoginScreen } from '../login/login_screen';
import { loginWithPassword, NO_CAPTCHA } from '../login_api';
import { AccountSwitchScreen } from './account_switch_screen';
import { describeAccount, type StoredAccount } from './stored_account';

let sandbox: Sandbox;
const startAnew = vi.spyOn(pageLoad, 'startAnew');
let screen: AccountSwitchScreen;
let buyer: StoredAccount;
let provider: string;

beforeEach(async () => {
  localStorage.clear();
  startAnew.mockClear();
  sandbox = await connectSandbox();
  await signIn(demoPhones.buyer);
  await signIn(demoPhones.provider);
  provider = activeAccountId()!;
  screen = new AccountSwitchScreen(new ScreenScope());
  await screen.load();
  buyer = screen.accounts!.find(({ id }) => id !== provider)!;
});
afterEach(async () => {
  screen.scope.close();
  await session.discardSession();
  await sandbox.stop();
});

const toast = () => toasts.current?.text;
const topPage = () => stack.top?.page.name;

async function confirm(action: () => Promise<unknown>) {
  const done = action();
  await vi.waitFor(() => expect(stack.top?.page.kind).toBe('dialog'));
  stack.top?.close(true);
  return { done };
}

test('a switch activates the other account and reloads the app', async () => {
  await (await confirm(() => screen.switchTo(buyer))).done;
  expect(startAnew.mock.calls).toEqual([['账号切换成功']]);
  expect(activeAccountId()).toBe(buyer.id);
  expect((await accounts.entries()).map(({ id }) => id)).toEqual([buyer.id, provider]);
});

test.each([
  ['is gone from the device', '账号不存在或凭据不完整'],
  ['cannot be read', '系统繁忙'],
  ['cannot be renewed', '服务暂时不可用，请稍后重试'],
  ['has an expired login', '“阿豪”的登录已过期，请通过“添加账号”重新登录'],
])('the current account stays active if the other one %s', async (problem, text) => {
  const { accessToken } = session;
  const chosen = problem === 'is gone from the device' ? { ...buyer, id: '1' } : buyer;
  if (problem === 'cannot be read') sandbox.control.refuse({ path: '/app/user/getInfo', msg: '系统繁忙' });
  if (problem === 'cannot be renewed') sandbox.control.stopOrigin({ host: 'localhost' });
  if (problem === 'has an expired login')
    sandbox.control.expireTokens({ phone: demoPhones.buyer, refresh: true });
  await (await confirm(() => screen.switchTo(chosen))).done;
  expect([toast(), activeAccountId(), screen.isBusy]).toEqual([text, provider, false]);
  expect([session.accessToken, startAnew.mock.calls.length]).toEqual([accessToken, 0]);
  expect((await accounts.entries()).map(({ id }) => id)).toEqual([provider, buyer.id]);
});

/** Opens the login page for another account. Returns a function that signs in there. */
async function goToLogin() {
  const { done } = await confirm(screen.addAccount);
  await vi.waitFor(() => expect(topPage()).toBe('login'));
  const login = new LoginScreen(new ScreenScope(), (stack.top!.params as { onLoggedIn(): void }).onLoggedIn);
  const signIn = () => login.signIn(() => loginWithPassword(demoPhones.newcomer, 'demo1234', NO_CAPTCHA));
  return { done, login, signIn };
}

test('leaving the login page changes nothing, even if the login succeeds afterwards', async () => {
  const { accessToken } = session;
  const { done, login, signIn } = await goToLogin();
  expect([session.accessToken, activeAccountId(), screen.isBusy]).toEqual([accessToken, provider, true]);
  const late = signIn();
  login.scope.close();
  stack.top?.close();
  await Promise.all([done, late]);
  expect([session.accessToken, activeAccountId(), screen.isBusy]).toEqual([accessToken, provider, false]);
  expect(await accounts.entries()).toHaveLength(2);
});

test('an added account becomes the active one', async () => {
  const { done, signIn } = await goToLogin();
  await signIn();
  await done;
  expect(startAnew.mock.calls).toEqual([['账号添加成功']]);
  expect((await accounts.entries()).map(({ id }) => id)).toEqual([activeAccountId(), provider, buyer.id]);
});

test('a row falls back to the next best name, subtitle and avatar', () => {
  expect(describeAccount('19', {})).toEqual({
    id: '19',
    name: '账号 19',
    subtitle: 'ID 19',
    avatar: undefined,
  });
  const user = {
    nickname: ' ',
    userName: 'tavi',
    phonenumber: 138,
    avatar: '/a.png',
    faceUrl: 'https://a/b.png',
  };
  expect(describeAccount('19', user)).toEqual({
    id: '19',
    name: 'tavi',
    subtitle: '138',
    avatar: 'https://a/b.png',
  });
});
