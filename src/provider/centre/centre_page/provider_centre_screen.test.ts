import { autorun, when } from 'mobx';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { pages } from '@/app/navigation/pages';
import { connectSandbox, loseNextAnswer, signIn } from '@/core/testing';
import { replaceAll } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../../sandbox/accounts';
import type { Sandbox } from '../../../../sandbox/server';
import { saveProviderSkill } from '../../public/public_provider_api';
import { ProviderCentreStore, providerCentreStore } from '../provider_centre_store';
import { readOperationsProfile } from '../provider_record';
import { centreStatus } from './centre_header';
import { ProviderCentreScreen } from './provider_centre_screen';

const phone = demoPhones.provider;
let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn(phone);
});
afterAll(() => sandbox.stop());
beforeEach(() => {
  replaceAll(pages.mainShell);
  toasts.current = undefined;
});

async function open() {
  const screen = new ProviderCentreScreen(new ScreenScope());
  await screen.load();
  return screen;
}

const dialog = () => stack.top!.params as { title: string; message: string };
const dialogOpens = () => expect.poll(() => stack.top?.page.kind).toBe('dialog');

test('simultaneous changes are all saved, although each needs the version after the previous one', async () => {
  const screen = await open();
  await Promise.all([
    screen.setAcceptStatus('busy'),
    screen.toggleListVisibility(),
    screen.setAcceptStatus('instant'),
  ]);
  expect(screen.data?.profile).toMatchObject({ acceptStatus: 'busy', homeListVisible: false });
  await screen.toggleListVisibility();
  expect(toasts.current?.text).toBe('已展示在大神列表');
});

test('a change succeeds even if the reload fails, and the next change uses the new version', async () => {
  const screen = await open();
  const [offer] = screen.data!.packages;
  const outcomeHasFailed = () => when(() => !providerCentreStore.loading);
  sandbox.control.refuse({ path: '/app/provider/me' });
  await screen.setAcceptStatus('bookable');
  expect([screen.data?.profile?.acceptStatus, toasts.current?.text]).toEqual(['bookable', '接单状态已更新']);
  await outcomeHasFailed();
  sandbox.control.refuse({ path: '/app/provider/me' });
  await screen.selling.toggleListing(offer!);
  expect(screen.data!.packages[0]!.listed).toBe(!offer!.listed);
  await outcomeHasFailed();
  await screen.setAcceptStatus('instant');
  expect(screen.data?.profile?.acceptStatus).toBe('instant');
});

test('a change succeeds despite a lost response, and fails if it never arrived', async () => {
  const screen = await open();
  loseNextAnswer('/accept-status');
  await screen.setAcceptStatus('busy');
  expect([screen.data?.profile?.acceptStatus, toasts.current?.text]).toEqual(['busy', '接单状态已更新']);
  const wasInList = screen.isInList;
  sandbox.control.refuse({ path: '/app/provider/home-list-visible', status: 503 });
  await screen.toggleListVisibility();
  expect([screen.isInList, toasts.current?.text]).toEqual([wasInList, '服务器开小差了，请稍后重试']);
});

test('cached data is shown, but a change never starts from it', async () => {
  const { data } = await open();
  await saveProviderSkill('只教走位', [], data!.profile!.version);
  const store = new ProviderCentreStore();
  sandbox.control.refuse({ path: '/app/provider/me', msg: '服务繁忙' });
  await expect(store.loadProviderCentre()).rejects.toThrow('服务繁忙');
  expect(store.data).toEqual(data);
  expect((await store.loadCurrent()).profile?.version).toBe(data!.profile!.version + 1);
});

test('a package can be taken off sale and restored, unless the membership level is too low', async () => {
  const screen = await open();
  const offer = () => screen.data!.packages.find(({ minVipLevel }) => minVipLevel === 2)!;
  await Promise.all([screen.selling.toggleListing(offer()), screen.selling.toggleListing(offer())]);
  expect(offer()).toMatchObject({ listed: false, closed: true });

  // A restored package is listed once the level is high enough.
  sandbox.control.changeMember({ phone, vipLevel: 1 });
  await screen.refresh();
  await screen.selling.toggleListing(offer());
  expect(toasts.current?.text).toBe('已恢复，升级到星耀 V2后会自动上架');
  const locked = screen.selling.toggleListing(offer());
  await dialogOpens();
  expect(dialog().message).toBe('这个套餐需要星耀 V2及以上，升级或续费权益后会自动上架');
  stack.top!.close(false);
  await locked;

  // Without a membership no package can be listed.
  sandbox.control.changeMember({ phone, vipLevel: 0 });
  await screen.refresh();
  const refused = screen.selling.toggleListing(screen.data!.packages.find(({ vipLocked }) => !vipLocked)!);
  await dialogOpens();
  expect(dialog().title).toBe('开通权益后才能接单');
  stack.top!.close(false);
  await refused;
  sandbox.control.changeMember({ phone, vipLevel: 4 });
});

test('a switch does not flicker while others change', async () => {
  const { selling, data } = await open();
  const seen: boolean[] = [];
  const [first, second] = data!.packages;
  const newest = () => providerCentreStore.data!.packages[1]!;
  const stop = autorun(() => seen.push(selling.isOn(newest())));
  await Promise.all([selling.toggleListing(first!), selling.toggleListing(second!)]);
  await Promise.all([selling.toggleListing(data!.packages[0]!), selling.toggleListing(newest())]);
  stop();
  expect(seen.filter((isOn, index) => isOn !== seen[index - 1])).toEqual([true, false, true]);
});

test('regions are saved in the order of the game', async () => {
  const screen = await open();
  const served = () => screen.data!.authorizations[0]!;
  const [first, second] = served().zoneIds;
  const editing = screen.selling.editRegions(served());
  await expect.poll(() => stack.top?.page.kind).toBe('sheet');
  stack.top!.close(new Set([second, 'gone', first]));
  await editing;
  expect([served().zoneIds, toasts.current?.text]).toEqual([[first, second], '接单区服已更新']);
});

test.each([
  [{ status: 'disabled', orderFull: true }, true, '已停用'],
  [{ orderFull: true }, false, '合同到期'],
  [{ acceptStatus: 'INSTANT', orderFull: true }, true, '已接满'],
  [{ acceptStatus: 'BUSY' }, true, '忙碌中'],
  [undefined, true, '可预约'],
])('the profile %j with an effective contract %j is shown as %s', (profile, effective, text) => {
  expect(centreStatus(readOperationsProfile({ profile, contract: { effective } }))[0]).toBe(text);
});
