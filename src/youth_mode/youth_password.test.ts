import { afterAll, beforeAll, expect, test } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import type { Sandbox } from '../../sandbox/server';
import { YouthLockScreen } from './youth_lock_screen';
import { youthMode } from './youth_mode';
import { YouthPasswordScreen } from './youth_password_screen';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  sandbox.control.youthRules({ curfewStart: '00:00', curfewEnd: '24:00' });
  await signIn();
});
afterAll(() => sandbox.stop());

test('the guardian has to enter the new password twice', async () => {
  let isSet = false;
  const screen = new YouthPasswordScreen(() => {
    isSet = true;
  });
  await screen.enter('2468');
  expect(screen.isRepeating).toBe(true);
  await screen.enter('2469');
  expect([screen.isRepeating, screen.message.text]).toEqual([false, '两次输入不一致，请重新设置']);
  await screen.enter('2468');
  await screen.enter('2468');
  expect([isSet, youthMode.isLocked]).toEqual([true, true]);
});

test('a forgotten password is removed after a waiting period, and entering the right one cancels that', async () => {
  const scope = new ScreenScope();
  const lock = new YouthLockScreen(scope);
  lock.showReset(true);
  await Promise.all([lock.sendCode(), lock.sendCode()]);
  expect([lock.message.text, lock.sender.countdown]).toEqual(['验证码已发送至账号绑定手机号', 60]);
  await lock.requestReset('111111');
  expect([lock.message.isError, lock.isResetting]).toEqual([true, true]);
  await lock.requestReset('246810');
  expect([lock.message.isError, lock.isResetting, youthMode.isLocked]).toEqual([false, false, true]);
  expect(youthMode.status.resetEffectiveTime).toBeDefined();

  await lock.unlock('2468');
  expect(toasts.current?.text).toBe('已解锁，请合理安排使用时间');
  expect([youthMode.isLocked, youthMode.status.resetEffectiveTime]).toEqual([false, undefined]);
  scope.close();
});
