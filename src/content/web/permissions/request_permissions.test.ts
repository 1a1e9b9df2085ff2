import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { HostRecords } from '../host_records';
import { authorizationStore } from './authorization_store';
import { type AskingPage, requestWebPermissions } from './request_permissions';

const notices: string[] = [];
const page = (host: string): AskingPage => ({
  scope: 'web',
  host,
  isShown: () => true,
  showNotice: (text) => notices.push(text),
});

let systemAnswer = 'granted';
beforeEach(() => {
  notices.length = 0;
  globalThis.nativeShell = {
    call: async (_channel, method) => {
      if (method === 'check') return systemAnswer;
      if (method === 'request') return { camera: systemAnswer, microphone: systemAnswer };
      throw { code: 'no_handler' };
    },
  };
});
afterEach(() => {
  globalThis.nativeShell = undefined;
});

/** Requests permissions and answers the prompt, if there is one. Returns whether there was. */
async function ask(
  host: string,
  answer?: { allowed: boolean; remember: boolean },
): Promise<[allowed: boolean, wasAsked: boolean]> {
  const request = requestWebPermissions(page(host), ['camera', 'microphone']);
  let isAnswered = false;
  void request.finally(() => {
    isAnswered = true;
  });
  await vi.waitUntil(() => stack.top || isAnswered);
  const { top } = stack;
  top?.close(answer);
  return [await request, top !== undefined];
}

test('a remembered answer applies to all spellings of the host, and the system can still refuse', async () => {
  const sandbox = await connectSandbox();
  await signIn();
  await sandbox.stop();
  expect(await ask('Shop.example:8080', { allowed: true, remember: false })).toEqual([true, true]);
  expect(notices).toEqual(['已允许 Shop.example:8080 访问 摄像头/麦克风']);
  expect(await ask('www.shop.example', { allowed: true, remember: true })).toEqual([true, true]);
  expect(await ask('shop.example')).toEqual([true, false]);
  systemAnswer = 'permanentlyDenied';
  expect(await ask('shop.example')).toEqual([false, false]);
  systemAnswer = 'granted';

  authorizationStore.setDecisions('shop.example', 'web', ['microphone'], 'deny');
  expect(await ask('shop.example')).toEqual([false, false]);
  expect(authorizationStore.rulesFor('shop.example', 'miniProgram')).toEqual({});
  authorizationStore.clearDecision('shop.example', 'web', 'microphone');
  authorizationStore.clearDecision('shop.example', 'web', 'camera');
  expect(authorizationStore.list('web')).toEqual([]);
});

test('records from two windows of the app are merged', async () => {
  const [one, other] = [0, 1].map(() => new HostRecords('web_visits', () => ({})));
  one!.put('shop.example', {});
  other!.put('news.example', {});
  one!.remove('shop.example');
  expect([one, other].map((records) => records!.all.map(({ host }) => host))).toEqual([
    ['news.example'],
    ['news.example'],
  ]);
});

test('a page without a host always needs a prompt, and closing it refuses', async () => {
  expect(await ask('', { allowed: true, remember: true })).toEqual([true, true]);
  expect(await ask('')).toEqual([false, true]);
});
