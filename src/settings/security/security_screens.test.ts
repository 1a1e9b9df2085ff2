import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { finishLeaving } from '@/auth/left_accounts';
import { loginWithPassword, NO_CAPTCHA } from '@/auth/login_api';
import { accounts } from '@/core/session/accounts';
import { pageLoad } from '@/core/session/active_account';
import { loadCurrentUserRecord } from '@/core/session/current_user';
import { session } from '@/core/session/session';
import { accountCache, accountCacheOf, activeAccountId } from '@/core/storage/cache_store';
import { connectSandbox, loseLineAt, loseNextAnswer, signIn } from '@/core/testing';
import { preferences } from '@/platform/storage';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { AccountSecurityScreen } from './account_security_screen';
import { FundPasswordScreen } from './fund_password_screen';
import { LoginPasswordScreen } from './login_password_screen';
import { PhoneBindingScreen } from './phone_binding_screen';

const SMS_CODE = '246810';
let sandbox: Sandbox;
let scope: ScreenScope;
const startAnew = vi.spyOn(pageLoad, 'startAnew');

beforeEach(async () => {
  startAnew.mockClear();
  localStorage.clear();
  sandbox = await connectSandbox();
  scope = new ScreenScope();
  await signIn(demoPhones.newcomer);
});
afterEach(async () => {
  scope.close();
  await session.discardSession();
  await sandbox.stop();
});

const toast = () => toasts.current?.text;

/** Writes a draft. The returned function reads it after the account has been signed out. */
function writeDraft() {
  const accountId = activeAccountId()!;
  accountCache.write('draft', '写了半个小时的长文');
  return async () => {
    await finishLeaving();
    return accountCacheOf(accountId).read('draft');
  };
}

/** The send buttons return no promise, so this waits for the countdown. */
const sent = (sender: { countdown: number }) => expect.poll(() => sender.countdown).toBeGreaterThan(0);

describe('the fund password', () => {
  const open = async (phone = '') => {
    const screen = new FundPasswordScreen(scope, phone, false);
    await screen.load();
    return screen;
  };

  it('reports the first invalid field, and then a wrong code', async () => {
    const screen = await open();
    for (const [typed, problem] of [
      [{ password: '13579' }, '资金密码必须为 6 位数字'],
      [{ password: '135790', confirmation: '135791' }, '两次输入的资金密码不一致'],
      [{ confirmation: '135790', smsCode: ' ' }, '请输入短信验证码'],
      [{ smsCode: SMS_CODE }, '短信验证码已失效，请重新获取'],
    ] as const) {
      screen.type(typed);
      expect(await screen.save()).toBeUndefined();
      expect(toast()).toBe(problem);
    }
    screen.sendCode();
    await sent(screen.codeSender);
    screen.type({ smsCode: '000000' });
    expect(await screen.save()).toBeUndefined();
    expect([toast(), loadCurrentUserRecord()?.fundPasswordSet]).toEqual(['短信验证码错误', false]);
  });

  it('is saved once, and also if the user record cannot be reloaded', async () => {
    const screen = await open();
    screen.sendCode();
    await sent(screen.codeSender);
    screen.type({ password: '135790', confirmation: '135790', smsCode: SMS_CODE });
    sandbox.control.refuse({ path: '/app/user/getInfo', msg: '系统繁忙' });
    expect(await Promise.all([screen.save(), screen.save()])).toEqual([true, undefined]);
    expect([toast(), loadCurrentUserRecord()?.fundPasswordSet]).toEqual(['资金密码已设置', true]);
  });

  it('is saved although the response is lost and the device storage is full', async () => {
    const screen = await open();
    screen.sendCode();
    await sent(screen.codeSender);
    screen.type({ password: '135790', confirmation: '135790', smsCode: SMS_CODE });
    loseNextAnswer('/security/fundPassword');
    const full = vi.spyOn(preferences, 'write').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    expect(await screen.save()).toBe(true);
    full.mockRestore();
  });

  it("needs a phone number, and uses the caller's if the backend fails", async () => {
    sandbox.control.refuse({ path: '/app/user/getInfo' });
    expect((await open('13800000006')).phone).toBe('13800000006');
    sandbox.control.refuse({ path: '/app/user/getInfo' });
    const screen = await open();
    screen.sendCode();
    await expect.poll(toast).toBe('当前账号未绑定手机号，无法验证');
  });
});

describe('the login password', () => {
  it('takes effect at once, and signs out this account only, without deleting its drafts', async () => {
    await signIn(demoPhones.buyer);
    const draftAfterwards = writeDraft();
    const screen = new LoginPasswordScreen(scope, demoPhones.buyer);
    screen.sendCode();
    await sent(screen.codeSender);
    for (const password of ['12345', 'x'.repeat(33)]) {
      screen.type({ smsCode: SMS_CODE, password, confirmation: password });
      await screen.save();
      expect(toast()).toBe('新密码长度需为 6-32 位');
    }
    screen.type({ password: ' 新密码 1', confirmation: ' 新密码 1' });
    await screen.save();
    expect(startAnew.mock.lastCall).toEqual(['登录密码已更新，请重新登录']);
    expect(session.hasCompleteSession()).toBe(false);
    expect(await accounts.entries()).toHaveLength(1);
    expect(await draftAfterwards()).toBe('写了半个小时的长文');

    await expect(loginWithPassword(demoPhones.buyer, 'demo1234', NO_CAPTCHA)).rejects.toThrow();
    await loginWithPassword(demoPhones.buyer, ' 新密码 1', NO_CAPTCHA);
  });

  it('may have changed if the backend does not respond, and the user stays signed in', async () => {
    const screen = new LoginPasswordScreen(scope, demoPhones.newcomer);
    screen.type({ smsCode: SMS_CODE, password: 'demo12345', confirmation: 'demo12345' });
    await sandbox.stop();
    await screen.save();
    expect([toast(), session.hasCompleteSession()]).toEqual([
      '网络中断，不确定是否改成功。请先试新密码，不行再重设',
      true,
    ]);
  });
});

describe('the phone number', () => {
  it('is changed with both codes and the login password if the policy requires it', async () => {
    sandbox.control.securityPolicy({ phoneUpdateVerifyMode: 'sms_login_password' });
    const screen = new PhoneBindingScreen(scope, demoPhones.newcomer);
    await screen.load();
    const draftAfterwards = writeDraft();
    const save = async (typed: Partial<PhoneBindingScreen['typed']>) => {
      screen.type(typed);
      await screen.save();
      return toast();
    };
    expect(await save({ newPhone: '12800000009' })).toBe('请输入正确的新手机号');
    expect(await save({ newPhone: demoPhones.newcomer })).toBe('新手机号不能与当前手机号相同');
    expect(await save({ newPhone: '13900000009' })).toBe('请输入当前手机号验证码');
    screen.sendCurrentPhoneCode();
    screen.sendNewPhoneCode();
    await Promise.all([sent(screen.currentPhoneSender), sent(screen.newPhoneSender)]);
    expect(await save({ currentPhoneCode: SMS_CODE })).toBe('请输入新手机号验证码');
    expect(await save({ newPhoneCode: SMS_CODE })).toBe('请输入登录密码');
    expect(await save({ loginPassword: 'demo1235' })).toBe('登录密码错误');
    expect(session.hasCompleteSession()).toBe(true);

    const restoreLine = loseLineAt('/security/phone');
    expect(await save({ loginPassword: 'demo1234' })).toBe('服务暂时不可用，请稍后重试');
    restoreLine();
    const saved = save({});
    await expect.poll(() => stack.top?.params).toMatchObject({ title: '手机号已修改' });
    expect(session.hasCompleteSession()).toBe(false);
    stack.top?.close(true);
    await saved;
    expect(startAnew).toHaveBeenCalledOnce();
    expect(await draftAfterwards()).toBe('写了半个小时的长文');
    await expect(loginWithPassword(demoPhones.newcomer, 'demo1234', NO_CAPTCHA)).rejects.toThrow();
    await loginWithPassword('13900000009', 'demo1234', NO_CAPTCHA);
  });
});

describe('the security overview', () => {
  it('leaves out the real name while the wallet is disabled or unknown', async () => {
    const screen = new AccountSecurityScreen(scope);
    sandbox.control.refuse({ path: '/app/wallet/status' });
    await screen.load();
    expect([screen.isKnown, screen.failure]).toEqual([false, expect.any(String)]);
    await screen.load();
    expect(screen.isKnown).toBe(true);
    expect(screen.items).toHaveLength(3);
    sandbox.control.features({ walletEnabled: false });
    await screen.load();
    expect(screen.items).toHaveLength(2);
  });
});
