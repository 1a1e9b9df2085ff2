import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { shellRequests } from '@/app/navigation/shell_requests';
import { accounts } from '@/core/session/accounts';
import { session } from '@/core/session/session';
import { activeAccountId } from '@/core/storage/cache_store';
import { connectSandbox, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { leaveForNewLogin, logoutSession, returnToLeftAccount } from '../account_session';
import { loginWithPassword, NO_CAPTCHA } from '../login_api';
import { AccountSwitchScreen } from './account_switch_screen';
import { describeAccount, type StoredAccount } from './stored_account';

let sandbox: Sandbox;
let screen: AccountSwitchScreen;
let buyer: StoredAccount;
let provider: string;

beforeEach(async () => {
  localStorage.clear();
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

test('a switch leads into a new main shell of the other account', async () => {
  await (await confirm(() => screen.switchTo(buyer))).done;
  expect([toast(), topPage(), activeAccountId()]).toEqual(['账号切换成功', 'mainShell', buyer.id]);
  expect((await accounts.entries()).map(({ id }) => id)).toEqual([buyer.id, provider]);
});

test.each([
  ['is gone from the device', '账号不存在或凭据不完整'],
  ['cannot be read', '系统繁忙'],
])('the old account goes on when the other one %s', async (problem, text) => {
  const chosen = problem === 'cannot be read' ? buyer : { ...buyer, id: '1' };
  if (chosen === buyer) sandbox.control.refuse({ path: '/app/user/getInfo', msg: '系统繁忙' });
  const { userServices } = shellRequests;
  await (await confirm(() => screen.switchTo(chosen))).done;
  expect([toast(), activeAccountId(), screen.isBusy]).toEqual([text, provider, false]);
  expect(shellRequests.userServices).toBe(userServices + 1);
  expect((await accounts.entries()).map(({ id }) => id)).toEqual([provider, buyer.id]);
});

test('nobody leaves a good account for one whose login has expired', async () => {
  const { accessToken } = session;
  sandbox.control.expireTokens({ phone: demoPhones.buyer, refresh: true });
  await (await confirm(() => screen.switchTo(buyer))).done;
  expect(toast()).toContain(`“${buyer.name}”的登录已过期`);
  expect([session.accessToken, activeAccountId(), screen.isBusy]).toEqual([accessToken, provider, false]);
});

test('adding an account half-way leaves everything as it was', async () => {
  const { accessToken } = session;
  const { done } = await confirm(screen.addAccount);
  await vi.waitFor(() => expect(topPage()).toBe('login'));
  expect([session.hasCompleteSession(), activeAccountId(), screen.isBusy]).toEqual([false, undefined, true]);
  stack.top?.close();
  await done;
  expect([session.accessToken, activeAccountId(), screen.isBusy]).toEqual([accessToken, provider, false]);
  expect(screen.accounts).toHaveLength(2);
});

test('who loads the app anew while he adds an account is back in the old one', async () => {
  await leaveForNewLogin();
  await returnToLeftAccount();
  expect([session.hasCompleteSession(), activeAccountId()]).toEqual([true, provider]);
  await leaveForNewLogin();
  await signIn(demoPhones.newcomer);
  const newcomer = activeAccountId();
  await returnToLeftAccount();
  expect(activeAccountId()).toBe(newcomer);
});

test('an added account is the one in use', async () => {
  const { done } = await confirm(screen.addAccount);
  await vi.waitFor(() => expect(topPage()).toBe('login'));
  await loginWithPassword(demoPhones.newcomer, 'demo1234', NO_CAPTCHA);
  const { onLoggedIn } = stack.top!.params as { onLoggedIn(): void };
  onLoggedIn();
  await done;
  expect([toast(), topPage()]).toEqual(['账号添加成功', 'mainShell']);
  expect(await accounts.entries()).toHaveLength(3);

  // Who signs out of it later is out, also after the next start.
  await logoutSession();
  await returnToLeftAccount();
  expect(session.hasCompleteSession()).toBe(false);
});

test('a row shows the best that is known', () => {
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
