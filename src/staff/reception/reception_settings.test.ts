import { afterAll, beforeAll, expect, test } from 'vitest';
import { notifySessionCleared } from '@/core/session/session_events';
import { connectSandbox, loseLineAt, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { accountsIn, demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { offlineReplyFor, receptionsIn } from '../../../sandbox/staff/reception';
import { chooseReceptionMessage, chooseWorkStatus, openTextDraft } from './reception_choices';
import { workStatusLabel } from './reception_desks';
import { readReceptionProfile } from './reception_profile';
import { orderReception } from './reception_settings';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn(demoPhones.orderService);
});
afterAll(() => sandbox.stop());

/** Answers the sheet or dialog that opens next. */
async function answer(result: unknown) {
  await expect.poll(() => stack.top?.page.kind).toMatch(/sheet|dialog/);
  stack.top!.close(result);
}

test('a profile is read with missing fields', () => {
  const json = { workStatus: ' busy', orderWelcomeMode: 'personal', orderWelcomeMessage: '  ', version: '3' };
  const profile = readReceptionProfile(json, 'orderWelcome');
  expect(profile).toMatchObject({
    workStatus: 'BUSY',
    version: 3,
    welcome: { isOwn: true, ownText: '' },
    offlineReply: { isOwn: false },
  });
  expect(['busy', 'AVAILABLE', 'LUNCH', ''].map(workStatusLabel)).toEqual([
    '处理中',
    '可接待',
    'LUNCH',
    '未知状态',
  ]);
});

test('simultaneous changes are all saved, even if another device has changed other fields', async () => {
  await orderReception.load();
  const changes = [
    orderReception.setWorkStatus('BUSY'),
    orderReception.setText('welcome', '我来了'),
    orderReception.setWorkStatus('OFFLINE'),
  ];
  expect(orderReception.isSaving('workStatus')).toBe(true);
  await Promise.all(changes);
  expect(orderReception.profile).toMatchObject({ workStatus: 'BUSY', welcome: { sentText: '我来了' } });

  const other = receptionsIn(sandbox.world).order;
  Object.assign(other, { version: other.version + 1, workStatus: 'AVAILABLE' });
  await orderReception.setText('offlineReply', '明早回');
  expect(orderReception.profile).toMatchObject({ workStatus: 'AVAILABLE', offlineReply: { isOwn: true } });
});

test('a value changed on another device is shown before it can be overwritten', async () => {
  const other = receptionsIn(sandbox.world).order;
  Object.assign(other, { version: other.version + 1, workStatus: 'OFFLINE' });
  await expect(orderReception.setWorkStatus('BUSY')).rejects.toThrow('其他设备');
  expect([orderReception.profile?.workStatus, other.workStatus]).toEqual(['OFFLINE', 'OFFLINE']);
  await orderReception.setWorkStatus('BUSY');
  expect(other.workStatus).toBe('BUSY');
});

test('after a conflict with another device, the same status can be selected again', async () => {
  const other = receptionsIn(sandbox.world).order;
  expect(orderReception.profile?.workStatus).toBe('BUSY');
  Object.assign(other, { version: other.version + 1, workStatus: 'OFFLINE' });
  const choose = async () => {
    const chosen = chooseWorkStatus(orderReception);
    await answer('BUSY');
    await chosen;
  };
  await choose();
  expect([toasts.current?.text, orderReception.profile?.workStatus]).toEqual([
    expect.stringContaining('其他设备'),
    'OFFLINE',
  ]);
  await choose();
  expect(other.workStatus).toBe('BUSY');
});

test('a change with a lost response shows once the connection is back', async () => {
  const restoreLine = loseLineAt('/work-status');
  await expect(orderReception.setWorkStatus('AVAILABLE')).rejects.toThrow();
  restoreLine();
  await expect.poll(() => orderReception.profile?.workStatus).toBe('AVAILABLE');
});

test('a buyer gets the offline reply once a day, and again after the staff member was back', async () => {
  const { world } = sandbox;
  const [staff, buyer] = [demoPhones.orderService, demoPhones.buyer].map(
    (phone) => accountsIn(world).withPhone(phone)!,
  );
  const write = () => offlineReplyFor(world, staff!, buyer!);
  expect(write()).toBeUndefined();
  await orderReception.setWorkStatus('OFFLINE');
  expect([write(), write()]).toEqual(['明早回', undefined]);
  await orderReception.setWorkStatus('OFFLINE');
  expect(write()).toBeUndefined();
  await orderReception.setWorkStatus('BUSY');
  await orderReception.setWorkStatus('OFFLINE');
  expect(write()).toBe('明早回');
});

test('a draft overwrites a text from another device only after the user has seen that text', async () => {
  openTextDraft(orderReception, 'welcome').change({ text: '打了一半的字' });
  const other = receptionsIn(sandbox.world).order;
  Object.assign(other, {
    version: other.version + 1,
    welcome: { ...other.welcome, own: '另一台手机上写好的' },
  });
  await orderReception.load();
  const choosing = chooseReceptionMessage(orderReception, 'welcome');
  await answer(true);
  await answer('打了一半的字');
  await expect
    .poll(() => stack.top?.params)
    .toMatchObject({ message: expect.stringContaining('另一台手机上写好的') });
  await answer(false);
  await choosing;
  expect(other.welcome.own).toBe('另一台手机上写好的');
});

test('signing out cancels changes and clears the profile', async () => {
  const late = orderReception.setWorkStatus('AVAILABLE');
  await notifySessionCleared();
  await expect(late).rejects.toThrow();
  expect(orderReception.profile).toBeUndefined();
});
