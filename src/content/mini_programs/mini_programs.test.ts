import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { pages } from '@/app/navigation/pages';
import { connectSandbox, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { launchMiniProgram } from './launch_mini_program';
import { miniProgramCatalogue, readMiniProgramEntry } from './mini_program_catalogue';
import { miniProgramRecords } from './mini_program_records';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  await signIn(demoPhones.hr);
  await miniProgramCatalogue.load();
});
afterAll(() => sandbox.stop());
afterEach(() => {
  for (const layer of [...stack.layers]) stack.remove(layer);
});

const entryCalled = (title: string) => miniProgramCatalogue.entries!.find((entry) => entry.title === title)!;

test('web pages, pages of the app and workbenches open in their own way and are recorded', async () => {
  void launchMiniProgram(entryCalled('福利商城'));
  expect([stack.top?.page, stack.top?.params]).toMatchObject([
    pages.webContainer,
    { title: '福利商城', miniProgram: { restricted: false } },
  ]);
  void launchMiniProgram(entryCalled('天气'));
  expect([stack.top?.page, stack.top?.params]).toMatchObject([pages.weather, { title: '天气' }]);
  void launchMiniProgram(entryCalled('人事工作台'));
  expect(stack.top?.page).toBe(pages.hrWorkbench);
  expect(miniProgramRecords.all.map(({ host }) => host).sort()).toEqual([
    'miniapp.staff_hr_workbench',
    'miniapp.weather',
  ]);
});

test('a program that cannot start shows the reason', async () => {
  const academy = entryCalled('大神学院');
  sandbox.control.refuse({ path: `/app/miniProgram/${academy.id}/launch`, msg: '小程序已下架', times: 1 });
  await launchMiniProgram(academy);
  expect([stack.top, toasts.current?.text]).toEqual([undefined, '小程序已下架']);
});

test('two taps on a program with a launch ticket open one page', async () => {
  const academy = entryCalled('大神学院');
  const overtaken = launchMiniProgram(academy);
  void launchMiniProgram(academy);
  await overtaken;
  await vi.waitUntil(() => stack.top);
  expect(stack.layers.map(({ page }) => page)).toEqual([pages.webContainer]);
  expect(stack.top?.params).toMatchObject({ miniProgram: { restricted: true } });
});

test.each([
  [{ title: 'a', url: 'ftp://x' }, '小程序地址无效'],
  [{ title: 'a', entryType: ' APP ', appId: 'radio' }, '该内置小程序暂未支持'],
])('%j opens nothing', (json, told) => {
  void launchMiniProgram(readMiniProgramEntry(json));
  expect([stack.top, toasts.current?.text]).toEqual([undefined, told]);
});
