import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { connectSandbox } from '@/core/testing';
import { demoPhones } from '../../../sandbox/accounts';
import { groupsIn } from '../../../sandbox/chat/groups/groups';
import { accountWith } from '../../../sandbox/control';
import type { Sandbox } from '../../../sandbox/server';
import { enterChat } from '../testing';
import { acquireHallGroup, hallReconnected, rejoinHallGroups, releaseHallGroup } from './group_channels';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await enterChat();
});
afterAll(() => sandbox.stop());

test('pages share one membership, which is restored after a disconnection and ends with the last page', async () => {
  const group = groupsIn(sandbox.world).withNumber('80001')!;
  const isMember = () => group.has(accountWith(sandbox.world, demoPhones.buyer));
  const { groupId } = group;
  await Promise.all([acquireHallGroup(groupId), acquireHallGroup(groupId)]);
  releaseHallGroup(groupId);
  expect(isMember()).toBe(true);

  sandbox.control.leaveGroup({ phone: demoPhones.buyer, groupNo: '80001' });
  const heard = vi.fn();
  hallReconnected.listen(heard);
  await rejoinHallGroups();
  expect([isMember(), heard.mock.calls.length]).toEqual([true, 1]);

  releaseHallGroup(groupId);
  await vi.waitFor(() => expect(isMember()).toBe(false));
  await expect(acquireHallGroup('nowhere')).rejects.toThrow();
});
