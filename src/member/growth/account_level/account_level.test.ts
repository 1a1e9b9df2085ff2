import { autorun } from 'mobx';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { session } from '@/core/session/session';
import { connectSandbox, signIn } from '@/core/testing';
import { syncClock } from '@/core/values/backend_time';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../../sandbox/accounts';
import { readGrowthProgress, readGrowthRule, readTaskProgress } from '../growth_progress';
import { tierOfLevel } from '../level_badge';
import { AccountLevelScreen } from './account_level_screen';
import { levelShare, nextLevelTexts } from './level_card';
import { weekOf } from './sign_in_card';
import { taskStatus } from './task_group_card';

test.each([
  [{ userLevel: 2, normalExp: 150 }, 0.5, ['距 Lv.3 Lv.3', '还差 50']],
  [{ userLevel: 2, normalExp: 250 }, 1, ['距 Lv.3 Lv.3', '还差 0']],
  [{ currentLevelGrowth: 100, nextLevelGrowth: 100, normalExp: 90 }, 0, ['距 Lv.2 Lv.2', '还差 10']],
  [{ userLevel: 100 }, 1, ['已达到 Lv.100 最高等级', '成长值已封顶']],
  [{ userLevel: 100, activityEligible: 1 }, 1, ['已达到 Lv.100 最高等级', '已解锁活动资格']],
])('the progress of %j', (json, share, texts) => {
  const progress = readGrowthProgress(json);
  expect([levelShare(progress), nextLevelTexts(progress)]).toEqual([share, texts]);
});

test('a level at the boundary belongs to the lower tier', () => {
  expect([0, 20, 21, 40, 60, 80, 81].map((level) => tierOfLevel(level).name)).toEqual([
    'seed',
    'seed',
    'growing',
    'growing',
    'rising',
    'veteran',
    'legend',
  ]);
});

test('a week shows missed days, and today once signed in', () => {
  const states = (isSignedIn: boolean) =>
    weekOf('2026-03-11', ['2026-03-09'], isSignedIn).map(({ state }) => state);
  expect(states(false)).toEqual(['checked', 'missed', 'today', 'later', 'later', 'later', 'later']);
  expect(states(true)[2]).toBe('checked');
  expect(weekOf('2026-03-15', [], false)[6]).toMatchObject({ label: '日', state: 'today' });
});

test('a task shows its reward and its limit', () => {
  const daily = readGrowthRule({ growthValue: 8, dailyLimit: 2 });
  const once = readGrowthRule({ growthValue: 50, onceOnly: true });
  expect([
    taskStatus(daily, undefined, false),
    taskStatus(daily, readTaskProgress({ todayCount: 5, dailyLimit: 3 }), false),
    taskStatus(once, undefined, false),
    taskStatus(once, readTaskProgress({ completed: true }), false),
    taskStatus(once, undefined, true),
  ]).toEqual([
    '+8 成长值 · 今日 0/2',
    '+8 成长值 · 今日 3/3',
    '+50 成长值 · 待完成',
    '+50 成长值 · 已完成',
    '成长值已封顶',
  ]);
});

let sandbox: Awaited<ReturnType<typeof connectSandbox>>;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());

test('two taps sign in once, and today counts even if the reload fails', async () => {
  await signIn(demoPhones.buyer);
  const screen = new AccountLevelScreen(new ScreenScope());
  await screen.load();
  expect([screen.canSignIn, screen.dailyTasks.length, screen.noviceTasks.length]).toEqual([true, 3, 2]);
  sandbox.control.refuse({ path: '/app/member/me', times: 1 });
  await Promise.all([screen.signIn(), screen.signIn()]);
  expect([toasts.current?.text, screen.isSignedInToday]).toEqual(['签到成功，成长值 +10', true]);
  await vi.waitFor(async () => {
    await screen.refresh();
    expect(screen.progress?.taskProgress.get('daily_login')?.streakDays).toBe(3);
  });
  expect(screen.canSignIn).toBe(false);
});

test('signing in on another device updates this one', async () => {
  await signIn(demoPhones.hr);
  const [here, there] = [
    new AccountLevelScreen(new ScreenScope()),
    new AccountLevelScreen(new ScreenScope()),
  ];
  await here.load();
  sandbox.control.refuse({ path: '/app/member/growth/check-in', msg: '签到人数过多' });
  await here.signIn();
  expect([toasts.current?.text, here.canSignIn]).toEqual(['签到人数过多', true]);
  await there.signIn();
  expect(here.canSignIn).toBe(false);
});

test('after midnight the user can sign in again, on the open page and with the copy from yesterday', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const open = () => new AccountLevelScreen(new ScreenScope());
  const passDay = () => sandbox.control.moveClock({ ms: 24 * 3_600_000 });
  const readClock = () => syncClock(new Date(sandbox.world.now()).toUTCString());
  const signInHere = async () => {
    await screen.signIn();
    await vi.waitFor(() => expect(screen.progress?.taskProgress.get('daily_login')?.completed).toBe(true));
    expect(screen.canSignIn).toBe(false);
  };
  await signIn(demoPhones.provider);
  const screen = open();
  // Like the page, which renders again only when the model changes.
  const stopRendering = autorun(() => screen.canSignIn);
  await screen.load();
  await signInHere();
  passDay();
  await vi.waitFor(() => {
    readClock();
    vi.advanceTimersByTime(10_000);
    expect(screen.canSignIn).toBe(true);
  });

  await signInHere();
  stopRendering();
  screen.scope.close();
  await session.discardSession();
  await signIn(demoPhones.provider);
  passDay();
  readClock();
  expect(open()).toMatchObject({ progress: expect.anything(), isSignedInToday: false });
});
