import { observable } from 'mobx';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { lifecycle } from '@/platform/lifecycle';
import { accountWith } from '../../../sandbox/control';
import type { Sandbox } from '../../../sandbox/server';
import { devicesIn } from '../../../sandbox/user/devices';
import { badgeSync } from './badge_sync';

let sandbox: Sandbox;
const shown: number[] = [];

beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn('13800000001');
  globalThis.nativeShell = {
    call: async (_channel, method, args) => {
      if (method === 'setBadge') shown.push((args as { count: number }).count);
      else throw { code: 'no_handler' };
    },
  };
});
afterAll(() => sandbox.stop());

test('the icon badge and the backend follow the unread count', async () => {
  const { badges } = devicesIn(sandbox.world);
  const { id } = accountWith(sandbox.world, '13800000001');
  const unread = observable.box(0);
  badgeSync.start(() => unread.get());
  await vi.waitUntil(() => badges.get(id) === 0);

  for (const count of [1, 2, 3, 1500]) unread.set(count);
  await vi.waitUntil(() => badges.get(id) === 999);
  expect(shown).toEqual([0, 999]);

  lifecycle.state = 'paused';
  await vi.waitUntil(() => shown.length === 3);
  expect(shown).toEqual([0, 999, 999]);
});
