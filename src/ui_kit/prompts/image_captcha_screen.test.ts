import { expect, it, vi } from 'vitest';
import { toasts } from '../overlays/toasts';
import { ScreenScope } from '../screen_model';
import { ImageCaptchaScreen } from './image_captcha_screen';

function open({
  submit = async () => {},
}: {
  submit?: (key: string, code: string) => Promise<unknown>;
} = {}) {
  let count = 0;
  const loadCaptcha = vi.fn(async () => ({ key: `k${++count}`, picture: 'data:,' }));
  const accepted = vi.fn();
  const scope = new ScreenScope();
  const sent = vi.fn(submit);
  const screen = new ImageCaptchaScreen(scope, { loadCaptcha, submit: sent }, accepted);
  return { screen, scope, loadCaptcha, sent, accepted };
}

it('sends the digits with the key of their picture', async () => {
  const { screen, sent, accepted } = open();
  screen.type('1234');
  await screen.submit();
  expect(sent, 'no picture yet').not.toHaveBeenCalled();

  await screen.load();
  screen.type('');
  await screen.submit();
  expect(toasts.current?.text).toBe('请输入图形验证码');

  screen.type('1234');
  await screen.submit();
  expect(sent.mock.calls).toEqual([['k1', '1234']]);
  expect(accepted).toHaveBeenCalledOnce();
});

it('shows a new picture after a failure', async () => {
  const { screen, accepted } = open({ submit: () => Promise.reject(new Error('验证码错误')) });
  await screen.load();
  screen.type('9999');
  await screen.submit();
  expect(toasts.current?.text).toBe('验证码错误');
  await vi.waitFor(() => expect(screen.captcha?.key).toBe('k2'));
  expect(screen.code).toBe('');
  expect(accepted).not.toHaveBeenCalled();
});

it('loads one picture at a time, and none after the dialog has closed', async () => {
  const { screen, scope, loadCaptcha } = open();
  await Promise.all([screen.load(), screen.load()]);
  expect(loadCaptcha).toHaveBeenCalledOnce();
  scope.close();
  await screen.load();
  expect(loadCaptcha).toHaveBeenCalledOnce();
});
