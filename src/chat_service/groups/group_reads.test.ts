import { afterAll, beforeAll, expect, test } from 'vitest';
import { connectSandbox } from '@/core/testing';
import { demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { enterChat } from '../testing';
import {
  checkLeftGroup,
  loadGroupHeaderCounts,
  loadGroupMembers,
  loadMyGroupMembership,
  searchJoinedGroups,
} from './group_reads';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await enterChat();
});
afterAll(() => sandbox.stop());

test('a group loads with its counts and the user’s role, until the user has left it', async () => {
  const [hit] = await searchJoinedGroups('雪原');
  expect(hit).toBeDefined();
  const { targetId } = hit!.conversation;
  const { muteUntil, role, memberCount } = await loadMyGroupMembership(targetId);
  expect(role).toBe(200);
  expect(muteUntil).toBeGreaterThan(Date.now() / 1000);
  sandbox.control.refuse({ path: '/chat/membersInfo' });
  await expect(loadMyGroupMembership(targetId)).rejects.toThrow();
  sandbox.control.refuse({ path: '/chat/searchGroups' });
  await expect(searchJoinedGroups('没有这个群')).rejects.toThrow();
  const counts = await loadGroupHeaderCounts(targetId);
  expect(counts).toMatchObject({ memberCount, groupGone: false });
  expect((await loadGroupMembers(targetId)).members.length).toBeGreaterThan(1);

  expect(await checkLeftGroup(targetId)).toBe(false);
  sandbox.control.leaveGroup({ phone: demoPhones.buyer, groupNo: '31415' });
  expect(await checkLeftGroup(targetId)).toBe(true);
  expect(await loadGroupHeaderCounts(targetId)).toEqual({ groupGone: true });
});
