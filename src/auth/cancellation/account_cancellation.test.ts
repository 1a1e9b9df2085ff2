import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { session } from '@/core/session/session';
import { connectSandbox, holdNextAnswer, loseNextAnswer, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { AccountCancellationScreen } from './account_cancellation_screen';
import { readCancellationRequest } from './cancellation_request';

let sandbox: Sandbox;
let screen: AccountCancellationScreen;

beforeEach(async () => {
  localStorage.clear();
  sandbox = await connectSandbox();
  await signIn();
  screen = new AccountCancellationScreen(new ScreenScope());
  await screen.load();
});
afterEach(async () => {
  vi.restoreAllMocks();
  screen.scope.close();
  await session.discardSession();
  await sandbox.stop();
});

const toast = () => toasts.current?.text;

async function sendCode() {
  screen.sendCode();
  await expect.poll(() => screen.codeSender.countdown).toBeGreaterThan(0);
  screen.type({ smsCode: '246810' });
}

async function confirm(action: () => Promise<unknown>) {
  const done = action();
  await expect.poll(() => stack.top?.page.kind).toBe('dialog');
  stack.top?.close(true);
  await done;
}

test('a request can be submitted and withdrawn, even if its status cannot be loaded afterwards', async () => {
  await sendCode();
  sandbox.control.refuse({ path: '/app/setting/cancel', msg: '系统繁忙' });
  await confirm(screen.submit);
  expect([toast(), screen.isInReview]).toEqual(['系统繁忙', false]);

  loseNextAnswer('/setting/cancel');
  await confirm(screen.submit);
  expect([toast(), screen.isInReview]).toEqual(['注销申请已提交，正在等待审核', true]);
  sandbox.control.refuse({ path: '/app/setting/cancel', msg: '系统繁忙' });
  await confirm(screen.withdraw);
  expect([toast(), screen.isInReview]).toEqual(['注销申请已撤销', false]);
  expect(screen.pastRequest?.status).toBe('AccountCancelState.withdrawn');
});

test('the result is shown even if the user has left the page', async () => {
  await sendCode();
  const answerNow = holdNextAnswer('/setting/cancel');
  const submitting = confirm(screen.submit);
  await answerNow.reached;
  screen.scope.close();
  answerNow();
  await submitting;
  expect(toast()).toBe('注销申请已提交，正在等待审核');
});

test('a rejected request shows the note of the reviewer', async () => {
  await sendCode();
  await confirm(screen.submit);
  sandbox.control.reviewCancellation({
    phone: demoPhones.buyer,
    status: 'rejected',
    auditNote: '还有进行中的订单',
  });
  await screen.load();
  expect(screen.pastRequest).toMatchObject({
    status: 'AccountCancelState.rejected',
    auditNote: '还有进行中的订单',
  });
});

test('a code expires after five minutes', async () => {
  await sendCode();
  const sentAt = Date.now();
  vi.spyOn(Date, 'now').mockReturnValue(sentAt + 5 * 60_000);
  await screen.submit();
  expect([toast(), screen.typed.smsCode]).toEqual(['验证码已过期，请重新获取', '']);
});

test.each([
  [null, 'none'],
  [{ status: 'pending' }, 'applied'],
  [{ status: ' canceled ' }, 'withdrawn'],
  [{ status: 'Approved' }, 'unknown'],
])('%j reads as %s', (data, status) => {
  expect(readCancellationRequest(data).status).toBe(`AccountCancelState.${status}`);
});
