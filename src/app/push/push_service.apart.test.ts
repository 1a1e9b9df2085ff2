import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { logoutSession } from '@/auth/account_session';
import { finishLeaving } from '@/auth/left_accounts';
import { notificationPreferences } from '@/chat_service/preferences/notification_preferences';
import { parseRuntimeConfig } from '@/core/config/runtime_config';
import { session } from '@/core/session/session';
import { connectSandbox, signIn } from '@/core/testing';
import { page, push, replaceAll } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { accountWith } from '../../../sandbox/control';
import type { Sandbox } from '../../../sandbox/server';
import { devicesIn } from '../../../sandbox/user/devices';
import { pages } from '../navigation/pages';
import { pushService } from './push_service';

const BUYER = '13800000001';

let sandbox: Sandbox;
/** The simulated responses of the device, by method. */
let phone: Record<string, unknown>;

const devices = () => devicesIn(sandbox.world).of(accountWith(sandbox.world, BUYER).id);
const tapNotice = (userId: string) =>
  globalThis.callApp('kelvaro/chat_push', 'onNoticeTapped', { payload: '', userId, groupId: '' });
const openConversations = () =>
  stack.open.map(({ params }) => (params as { conversationId?: string }).conversationId).filter(Boolean);

beforeAll(async () => {
  sandbox = await connectSandbox();
  await pushService.start();
});
afterAll(() => sandbox.stop());

beforeEach(async () => {
  phone = {
    register: { code: 0 },
    getDeviceToken: { code: 0, token: 'token-1' },
    getDeviceBrand: { code: 0, brand: ' Huawei ' },
  };
  globalThis.nativeShell = {
    call: async (_channel, method, args) => {
      if (method === 'check') return phone.notification ?? 'granted';
      if (method in phone) return phone[method];
      throw { code: 'no_handler', args };
    },
  };
  replaceAll(page(() => () => null));
  await signIn(BUYER);
  await notificationPreferences.load();
});
afterEach(() => {
  vi.useRealTimers();
  globalThis.nativeShell = undefined;
});

test('the device is registered only while the user and the system allow pushes', async () => {
  await pushService.syncPushRegistration();
  expect(devices()).toEqual([]);

  await pushService.allowPushRegistration();
  await vi.waitUntil(() => devices().length);
  expect(devices()).toMatchObject([{ pushProvider: 'huawei', token: 'token-1', platform: 'android' }]);

  await notificationPreferences.update({ systemPushEnabled: false });
  await vi.waitUntil(() => !devices().length);
  await notificationPreferences.update({ systemPushEnabled: true });
  await vi.waitUntil(() => devices().length);

  phone.notification = 'denied';
  await pushService.syncPushRegistration();
  expect(devices()).toEqual([]);
  phone.notification = 'granted';
  await pushService.syncPushRegistration();
  await vi.waitUntil(() => devices().length);

  await logoutSession();
  await finishLeaving();
  expect(devices()).toEqual([]);
});

test('a late token is requested again', async () => {
  phone.getDeviceToken = { code: 0, token: '' };
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await pushService.allowPushRegistration();
  phone.getDeviceToken = { code: 0, token: 'token-2' };
  await vi.advanceTimersByTimeAsync(1900);
  expect(devices()).toEqual([]);
  await vi.advanceTimersByTimeAsync(200);
  vi.useRealTimers();
  await vi.waitUntil(() => devices().length);
  expect(devices()).toMatchObject([{ token: 'token-2' }]);
});

test("on HarmonyOS the chat service receives the system's token", async () => {
  parseRuntimeConfig(JSON.stringify({ ...sandbox.runtimeConfig, imPushOhosBusinessId: 4711 }));
  globalThis.nativeShell!.platform = 'ohos';
  phone.areNotificationsEnabled = true;
  phone.getPushToken = 'ohos-token';
  phone.setOfflinePush = { code: 0 };
  const call = vi.spyOn(globalThis.nativeShell!, 'call');
  await pushService.allowPushRegistration();
  const token = { businessId: 4711, token: 'ohos-token' };
  expect(call).toHaveBeenCalledWith('kelvaro/chat_push', 'setOfflinePush', token);
});

test.each(['register', 'check'])(
  'notifications can be disabled even if the shell has never answered "%s"',
  async (method) => {
    await notificationPreferences.update({ systemPushEnabled: true });
    await pushService.allowPushRegistration();
    await vi.waitUntil(() => devices().length);
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const { call } = nativeShell!;
    nativeShell!.call = (...args) => (args[1] === method ? new Promise(() => {}) : call(...args));
    // The system has issued a new token, so the device is registered again.
    await callApp('kelvaro/push_device', 'onApnsTokenUpdated');
    await notificationPreferences.update({ systemPushEnabled: false });
    await vi.waitFor(() => {
      vi.advanceTimersByTime(10_000);
      expect(devices()).toEqual([]);
    });
  },
);

test('a tap waits for the main shell and its chat, and only the newest one counts', async () => {
  await tapNotice('first');
  await tapNotice('second');
  expect(openConversations()).toEqual([]);
  pushService.markPushUiReady(async (id) => (id === 'c2c_nobody' ? undefined : id));
  await vi.waitUntil(() => openConversations().length);
  expect(openConversations()).toEqual(['c2c_second']);

  // The same tap reported again by the chat, a tap without a target, and a tap while the first chat is open.
  pushService.onConversationLink('c2c_second');
  await tapNotice('nobody');
  await tapNotice('third');
  await vi.waitUntil(() => openConversations().length === 2);
  expect(openConversations()).toEqual(['c2c_second', 'c2c_third']);

  // The chat is found only after the user has opened another page.
  let find = (_: string) => {};
  pushService.markPushUiReady(() => new Promise((resolve) => (find = resolve)));
  await tapNotice('late');
  void push(page(() => () => null));
  find('c2c_late');
  await vi.waitUntil(() => !pushService.hasTap);
  expect(openConversations()).toHaveLength(2);

  await session.discardSession();
  await tapNotice('fourth');
  await new Promise((resolve) => setTimeout(resolve));
  expect(openConversations()).toHaveLength(2);
});

test('taps on notices of the platform open their page only once', async () => {
  pushService.markPushUiReady(async (id) => id);
  const tap = { payload: '{"schema":"orvendi.biz.notice.v1"}', userId: '', groupId: '' };
  vi.useFakeTimers({ toFake: ['performance'] });
  for (let count = 0; count < 2; count++) {
    await callApp('kelvaro/chat_push', 'onNoticeTapped', tap);
    await vi.waitUntil(() => !pushService.hasTap);
    vi.advanceTimersByTime(2000);
  }
  expect(stack.open.filter(({ page }) => page === pages.platformNotices)).toHaveLength(1);
});

test('disabling notifications while the device is being registered unregisters it', async () => {
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  const isReported = vi.fn();
  sandbox.http.on('request', ({ method, url }, response) => {
    if (method !== 'PUT' || url !== '/app/user/device') return;
    isReported();
    response.on('close', end);
  });
  await notificationPreferences.update({ systemPushEnabled: true });
  sandbox.control.slowOrigin({ ms: 300 });
  await pushService.allowPushRegistration();
  await vi.waitUntil(() => isReported.mock.calls.length);
  sandbox.control.slowOrigin({ ms: 0 });
  await notificationPreferences.update({ systemPushEnabled: false });
  await Promise.all([pushService.syncPushRegistration(), ended]);
  expect(devices()).toEqual([]);
});
