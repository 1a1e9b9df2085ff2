import { when } from 'mobx';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { pages } from '@/app/navigation/pages';
import { session } from '@/core/session/session';
import { connectSandbox, loseNextAnswer, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { pickFromAlbum } from '@/platform/picking';
import { createDepositPayOrder } from '@/provider/contracts/contracts_api';
import { runDepositPayment } from '@/provider/contracts/deposit/deposit_payment';
import { deposits } from '@/provider/contracts/deposit/deposits';
import { replaceAll } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { holdPhone } from '@/wallet/testing';
import { demoPhones } from '../../../../sandbox/accounts';
import { accountWith } from '../../../../sandbox/control';
import { contractsOf, openApplicationOf } from '../../../../sandbox/providers/career/records';
import { takeContractStep } from '../../../../sandbox/providers/contracts/steps';
import { apply, cancelApplication } from '../../../../sandbox/providers/onboarding/applying';
import type { Sandbox } from '../../../../sandbox/server';
import { nextStepOf } from './next_step';
import { OnboardingScreen } from './onboarding_screen';

vi.mock('@/platform/picking', async (load) => ({ ...(await load<object>()), pickFromAlbum: vi.fn() }));
vi.mock('@/platform/permissions', async (load) => ({
  ...(await load<object>()),
  requestPermissions: async () => new Map(),
}));
vi.mock('@/ui_kit/overlays/confirm_dialog', () => ({ showConfirmDialog: async () => true }));
vi.mock('@/ui_kit/overlays/option_sheet', () => ({ showOptionSheet: vi.fn() }));
vi.mock('@/ui_kit/prompts/fund_password', () => ({ askFundPassword: async () => '135790' }));

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  holdPhone(sandbox.world);
});
afterAll(() => {
  globalThis.nativeShell = undefined;
  return sandbox.stop();
});
beforeEach(() => {
  replaceAll(pages.onboarding);
  toasts.current = undefined;
});

/** Applicants in the sandbox, by the progress of their application. */
const [talking, signing, checked, due, refused, cancelled] = [2, 3, 4, 5, 6, 7].map(
  (n) => `1360000111${n}`,
) as [string, string, string, string, string, string];

async function open(existing?: { gameId: string; serviceType: string }[], close = vi.fn()) {
  const screen = new OnboardingScreen(new ScreenScope(stack.top), existing, close);
  await screen.load();
  return screen;
}

const hosts = ['localhost', '127.0.0.1'] as const;
const loseConnection = () => hosts.map((host) => sandbox.control.stopOrigin({ host }));
const findConnection = () => hosts.map((host) => sandbox.control.startOrigin({ host }));

test('the selection survives a lost connection and a closed page, and is sent once after a lost response', async () => {
  await signIn(demoPhones.buyer);
  const first = await open();
  expect(nextStepOf(first).label).toBe('下一步');
  const game = first.selection.games[0]!;
  first.toggleGame(game);
  first.toggleDirection(game, 'COMPANION');
  first.setZones({ gameId: game.id, serviceType: 'COMPANION' }, [game.zones[0]!.id]);
  const { wishes } = first.selection;

  loseConnection();
  await first.submit();
  expect(first).toMatchObject({ isSelecting: true, selection: { wishes } });
  first.scope.close();
  const offline = await open();
  expect([offline.isLoaded, offline.failure]).toEqual([false, expect.any(String)]);
  findConnection();
  await offline.load();
  expect(offline.selection.wishes).toEqual(wishes);

  await offline.submit();
  expect([offline.stage, toasts.current?.text]).toEqual(['agreement', '请先阅读并同意入驻协议']);
  offline.toggleAgreed();
  loseNextAnswer('/apply');
  await Promise.all([offline.submit(), offline.submit()]);
  expect(toasts.current?.text).toBe('申请已提交，入驻顾问会尽快联系你');
  expect(offline.application).toMatchObject({ status: 'WAITING_ASSIGNMENT', intents: wishes });

  await offline.cancel();
  expect(offline).toMatchObject({ isSelecting: true, stage: 'intro', selection: { wishes } });

  offline.toggleAgreed();
  const leaving = offline.submit();
  offline.scope.close();
  await leaving;
  expect(toasts.current?.text).toBe('申请已提交，入驻顾问会尽快联系你');
  expect((await open()).application?.status).toBe('WAITING_ASSIGNMENT');
});

test('a pending application is not sent for the next user who signs in', async () => {
  await signIn(demoPhones.buyer);
  const screen = await open();
  await screen.cancel();
  const game = screen.selection.games[0]!;
  screen.toggleGame(game);
  screen.toggleDirection(game, 'COMPANION');
  screen.setZones({ gameId: game.id, serviceType: 'COMPANION' }, [game.zones[0]!.id]);
  screen.toggleAgreed();
  const send = globalThis.fetch;
  let deliver: (() => void) | undefined;
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...call) => {
    const answer = await send(...call);
    await new Promise<void>((resolve) => {
      deliver = resolve;
    });
    return answer;
  });
  const submitting = screen.submit();
  await vi.waitUntil(() => deliver);
  screen.scope.close();
  await session.discardSession();
  await signIn(refused);
  deliver!();
  await submitting;
  expect((await open()).application?.status).toBe('REJECTED');
});

test('an application from another phone is not taken for one that never arrived', async () => {
  await signIn(cancelled);
  const screen = await open();
  const [own, other] = screen.selection.games;
  screen.toggleDirection(own!, 'COMPANION');
  screen.setZones({ gameId: own!.id, serviceType: 'COMPANION' }, [own!.zones[0]!.id]);
  screen.toggleAgreed();
  const send = globalThis.fetch;
  globalThis.fetch = async (...call) => {
    if (!String(call[0]).endsWith('/apply')) return send(...call);
    globalThis.fetch = send;
    const { world } = sandbox;
    const zoneIds = [other!.zones[0]!.id];
    apply(world, accountWith(world, cancelled), [{ gameId: other!.id, serviceType: 'COMPANION', zoneIds }]);
    throw new TypeError('Failed to fetch');
  };
  await screen.submit();
  expect(toasts.current?.text).toBe('已有进行中的入驻申请');
  await expect.poll(() => screen.application?.intents).toMatchObject([{ gameId: other!.id }]);

  // Cancelling does not end a newer application either.
  const { world } = sandbox;
  const account = accountWith(world, cancelled);
  const old = openApplicationOf(world, account)!;
  cancelApplication(world, old, old.version, '');
  apply(
    world,
    account,
    old.intents.map((intent) => ({ ...intent, serviceType: 'COACHING' })),
  );
  await screen.cancel();
  expect(toasts.current?.text).toBe('申请已更新，请查看最新进度');
  expect(screen.application).toMatchObject({
    status: 'WAITING_ASSIGNMENT',
    intents: [{ serviceType: 'COACHING' }],
  });
});

test('an error names the parts that failed to load, and the others are shown', async () => {
  await signIn(refused);
  sandbox.control.refuse({ path: '/app/games', msg: '稍后再试' });
  sandbox.control.refuse({ path: '/app/staff/capabilities', msg: '稍后再试' });
  const screen = await open();
  expect(toasts.current?.text).toBe('申请资格、游戏目录加载失败，下拉刷新可重试');
  expect(nextStepOf(screen).label).toBe('重新检查资格');
  expect(screen.application?.rejectReason).not.toBe('');
  // Failed parts are retried.
  await expect.poll(() => nextStepOf(screen).label).toBe('下一步');
  expect(screen.selection.games).not.toHaveLength(0);

  // A failed reload keeps the known data.
  sandbox.control.refuse({ path: '/app/staff/capabilities' });
  await screen.load();
  expect(nextStepOf(screen).label).toBe('下一步');
});

const pick = (name: string) => {
  vi.mocked(showOptionSheet).mockResolvedValueOnce('photos');
  const photo = new Blob([new Uint8Array([0xff, 0xd8, 0xff])]);
  vi.mocked(pickFromAlbum).mockResolvedValueOnce([{ file: LocalFile.from(photo, name) }]);
};

test('contract copies are kept while HR changes the contract and while the network is down', async () => {
  await signIn(talking);
  const screen = await open();
  expect(screen.contract).toBeUndefined();
  sandbox.control.moveApplication({ phone: talking });
  await screen.load();
  expect(screen.contract?.status).toBe('DRAFT');

  pick('第一页.jpg');
  const adding = screen.copies.add();
  const { world } = sandbox;
  const contract = contractsOf(world, accountWith(world, talking)).at(-1)!;
  takeContractStep(world, contract, { action: 'CONTRACT_SUBMIT', title: '合同已更新', text: '改了日期' });
  await adding;
  await screen.submitCopies();
  expect(toasts.current?.text).toBe('状态已更新，请刷新后重试');
  await screen.load();
  expect(screen.copies.items.map(({ name }) => name)).toEqual(['第一页.jpg']);
  await screen.submitCopies();
  expect(screen.application?.status).toBe('REVIEW_PENDING');

  sandbox.control.reviewContract({ phone: talking, reject: '缺少第二页' });
  await screen.load();
  expect(screen.contract).toMatchObject({ status: 'REJECTED', rejectReason: '缺少第二页' });
  pick('第二页.jpg');
  loseConnection();
  await screen.copies.add();
  findConnection();
  expect(screen.copies.items).toHaveLength(1);
  pick('第二页.jpg');
  await screen.copies.add();
  screen.scope.close();
  const later = await open();
  await later.submitCopies();
  expect(later.copies.items).toHaveLength(2);
  expect(later.contract?.status).toBe('PENDING_REVIEW');
});

test('a deposit is paid once and opens the provider centre', async () => {
  await signIn(due);
  vi.mocked(showOptionSheet).mockImplementation(async ({ options }) => options[0]!.value);
  const screen = await open();
  expect(screen.deposit).toMatchObject({ canPay: true });
  sandbox.control.payApps({ outcome: 'cancelled' });
  await screen.payDeposit();
  expect(toasts.current?.text).toBe('已取消支付');
  expect(stack.top?.page).toBe(pages.onboarding);

  sandbox.control.payApps({ outcome: 'paid' });
  const paying = Promise.all([screen.payDeposit(), screen.payDeposit()]);
  await when(() => toasts.current?.text === '保证金已缴纳');
  // A notice about the approval reloads the page as well.
  await new Promise((resolve) => setTimeout(resolve));
  await Promise.all([paying, screen.load()]);
  expect(toasts.current?.text).toBe('保证金已缴纳，大神服务已开通');
  expect(stack.top?.page).toBe(pages.providerCentre);
});

test('if the application is rejected during the payment, the money is returned, and an old page asks for no more', async () => {
  await signIn(talking);
  sandbox.control.moveApplication({ phone: talking, all: true });
  const [screen, old] = [await open(), await open()];
  const { contractNo } = screen.contract!;
  const unpaid = await createDepositPayOrder(contractNo, 'alipay', '135790');
  const send = globalThis.fetch;
  globalThis.fetch = async (...call) => {
    const answer = await send(...call);
    if (String(call[0]).endsWith('/pay-orders')) {
      sandbox.control.rejectApplication({ phone: talking, reason: '名额已满' });
    }
    return answer;
  };
  await screen.payDeposit();
  globalThis.fetch = send;
  expect(toasts.current?.text).toBe('签约已关闭，付款 ¥300.00 将原路退回');
  expect([screen.application?.status, stack.top?.page]).toEqual(['REJECTED', pages.onboarding]);

  vi.mocked(showOptionSheet).mockClear();
  deposits.open(contractNo, { order: unpaid, subject: '保证金' });
  await old.payDeposit();
  expect(showOptionSheet).not.toHaveBeenCalled();
  expect(toasts.current?.text).toBe('签约已关闭，无需缴纳保证金');
  expect(old.application?.status).toBe('REJECTED');
});

test('a deposit paid on another page also opens the provider centre', async () => {
  await signIn(checked);
  sandbox.control.moveApplication({ phone: checked });
  const close = vi.fn();
  const [screen, fromCentre] = [await open(), await open([], close)];
  await runDepositPayment(new ScreenScope(), screen.deposit!);
  await fromCentre.load();
  expect(close).toHaveBeenCalledOnce();
  expect(stack.top?.page).toBe(pages.onboarding);
  await screen.load();
  expect(toasts.current?.text).toBe('大神服务已开通');
  expect(stack.top?.page).toBe(pages.providerCentre);
});

test('existing services are known, whichever page the user came from', async () => {
  await signIn(signing);
  expect((await open()).isForMore).toBe(false);
  await signIn(demoPhones.provider);
  const screen = await open();
  expect([screen.title, screen.stage]).toEqual(['新增游戏与服务', 'intro']);
  const { opened } = screen.selection;
  const existing = [...opened].flatMap(([gameId, types]) =>
    types.map((serviceType) => ({ gameId, serviceType })),
  );
  const fromCentre = await open(existing);
  expect([fromCentre.stage, fromCentre.earlierStage]).toEqual(['agreement', undefined]);
  expect(fromCentre.selection.opened).toEqual(opened);
});
