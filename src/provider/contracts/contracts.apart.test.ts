/*
 * Contract screens run here against a sandbox backend, in situations where the app's view and the
 * backend's differ: a lost answer, a second page or phone, a change in the middle of an action.
 * Pickers, dialogs and the password prompt are mocked, so a test queues the user's answers and
 * then calls the screen's methods. The tests share one sandbox and its records carry over, so
 * their order matters: the last test, for example, expects that the deposit was paid in full
 * before it deducts from it.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { connectSandbox, holdNextAnswer, loseNextAnswer, signIn } from '@/core/testing';
import { LocalFile } from '@/platform/files';
import { pickDocuments, pickFromAlbum } from '@/platform/picking';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { toasts } from '@/ui_kit/overlays/toasts';
import { askFundPassword } from '@/ui_kit/prompts/fund_password';
import { ScreenScope } from '@/ui_kit/screen_model';
import { holdPhone } from '@/wallet/testing';
import { accountWith } from '../../../sandbox/control';
import { contractsOf } from '../../../sandbox/providers/career/records';
import { requestRefund } from '../../../sandbox/providers/contracts/refunds';
import type { Sandbox } from '../../../sandbox/server';
import { fetchContractArchive, fetchContractDeposit, postRenewalRequest } from './contracts_api';
import { ContractCopies } from './copies/contract_copies';
import { ContractDepositScreen } from './deposit/deposit_screen';
import { ContractRenewalScreen } from './pages/contract_renewal_screen';

// The rest of the module stays real. Unless a test queues a result, both pickers answer undefined.
vi.mock('@/platform/picking', async (load) => ({
  ...(await load<object>()),
  pickFromAlbum: vi.fn(),
  pickDocuments: vi.fn(),
}));
vi.mock('@/platform/permissions', async (load) => ({
  ...(await load<object>()),
  requestPermissions: async () => new Map(),
}));
// Confirms every question by default. mockClear in the tests forgets the recorded calls but keeps
// this answer.
vi.mock('@/ui_kit/overlays/confirm_dialog', () => ({ showConfirmDialog: vi.fn(async () => true) }));
vi.mock('@/ui_kit/overlays/option_sheet', () => ({ showOptionSheet: vi.fn() }));
// The password that the sandbox accepts. A test that needs a wrong one queues it for a single
// call.
vi.mock('@/ui_kit/prompts/fund_password', () => ({ askFundPassword: vi.fn(async () => '135790') }));

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
  holdPhone(sandbox.world);
});
afterAll(() => {
  globalThis.nativeShell = undefined;
  // Returned so that Vitest waits if stopping is asynchronous.
  return sandbox.stop();
});
beforeEach(() => {
  // Toasts are shared state. Several tests expect 保证金已缴纳, and a text left by an earlier one would
  // let them pass without a payment.
  toasts.current = undefined;
});

/** Providers with an expired contract, an unpaid deposit, and a deposit reduced by a penalty. */
const [over, unpaid, penalised] = ['13600001100', '13600001101', '13600001103'];
/**
 * The content is the head followed by `size` zero bytes. The head matters more than the name: a
 * .pdf that starts with plain text is refused below, while 二.jpg with a PDF head is accepted.
 */
const file = (name: string, size = 8, head = '%PDF-1.7') => ({
  file: LocalFile.from(new Blob([head, new Uint8Array(size)]), name),
});

/**
 * Each call builds a new screen with its own scope, like a page opened again. Copies that reappear
 * therefore cannot come from the earlier screen object.
 */
async function openRenewal(close = vi.fn()) {
  const screen = new ContractRenewalScreen(new ScreenScope(), close);
  await screen.load();
  return screen;
}

test('copies survive a failed upload, a change by HR and a closed page, until they are submitted', async () => {
  await signIn(over);
  const [contract] = await fetchContractArchive();
  await postRenewalRequest(contract!.contractNo);
  const first = await openRenewal();
  expect(first).toMatchObject({ isEditable: true, renewal: { status: 'REQUESTED' } });
  await first.submit();
  expect(toasts.current?.text).toBe('请先添加合同副本');

  vi.mocked(showOptionSheet).mockResolvedValueOnce('files');
  // The files are handled in order, and a refusal ends the batch: 一.pdf stays, 大.pdf exceeds the
  // limit by more than 1 MB, and 三.pdf is not added although it is small enough.
  vi.mocked(pickDocuments).mockResolvedValueOnce([
    file('一.pdf'),
    file('大.pdf', 21 * 1024 * 1024),
    file('三.pdf'),
  ]);
  await first.copies.add();
  expect(toasts.current?.text).toContain('单个合同文件不能超过 20MB，当前 21');
  expect(first.copies.items.map(({ name }) => name)).toEqual(['一.pdf']);

  // The backend's record moves on while `first` still holds the old version, so its submission is
  // refused. The copy must outlast that refusal and show up on the reopened page.
  sandbox.control.moveApplication({ phone: over! });
  await first.submit();
  expect(toasts.current?.text).toBe('状态已更新，请刷新后重试');
  const second = await openRenewal();
  expect(second.renewal?.staffCopyUrls).toHaveLength(2);
  expect(second.copies.items.map(({ name }) => name)).toEqual(['一.pdf']);

  vi.mocked(showOptionSheet).mockResolvedValueOnce('photos');
  vi.mocked(pickFromAlbum).mockResolvedValueOnce([file('二.jpg')]);
  await second.copies.add();
  // Two troubles at once: the answer to the submission gets lost, and the button is tapped twice.
  // The screen must still end in PENDING_REVIEW with both copies.
  loseNextAnswer('/applicant-copy');
  await Promise.all([second.submit(), second.submit()]);
  expect(toasts.current?.text).toBe('续约合同副本已提交');
  expect(second).toMatchObject({ isEditable: false, renewal: { status: 'PENDING_REVIEW' } });
  expect(second.copies.items).toHaveLength(2);

  sandbox.control.reviewContract({ phone: over!, reject: '缺少第二页' });
  const close = vi.fn();
  const third = await openRenewal(close);
  expect(third.renewal).toMatchObject({ status: 'REJECTED', rejectReason: '缺少第二页' });
  // Leaves an unsubmitted change on the page, which must not get in the way of withdrawing.
  third.copies.remove(0);
  await third.withdraw();
  expect(close).toHaveBeenCalledWith(true);
  expect((await openRenewal()).renewal).toBeUndefined();
});

test('other file types are refused, and files uploaded during a review are kept for the next submission', async () => {
  await signIn(over);
  vi.mocked(showOptionSheet).mockResolvedValue('files');
  const copies = new ContractCopies(new ScreenScope());
  const contract = { id: '7', copies: [], isOpen: true };
  copies.takeFrom(contract);
  vi.mocked(pickDocuments).mockResolvedValueOnce([file('一.pdf'), file('账单.pdf', 8, '姓名,金额')]);
  await copies.add();
  expect(toasts.current?.text).toBe('「账单.pdf」格式不支持，请选图片或 PDF');

  // The contract goes into review while the picker is open. 二.pdf must not join the copies under
  // review, so ossIds holds just '1', but it has to reappear once the contract is open again.
  vi.mocked(pickDocuments).mockImplementationOnce(async () => {
    copies.takeFrom({ id: '7', copies: [{ id: '1', url: 'old.pdf' }], isOpen: false });
    return [file('二.pdf')];
  });
  await copies.add();
  expect(copies.ossIds).toEqual(['1']);
  copies.takeFrom(contract);
  expect(copies.items.map(({ name }) => name)).toEqual(['一.pdf', '二.pdf']);

  // Copies submitted from another device are included too.
  const elsewhere = { ...contract, copies: [{ id: '3', url: '三.pdf' }] };
  // `next` has seen none of the uploads itself, yet must list the same three ids as `copies`: the
  // two uploaded here, then the submitted '3'.
  const next = new ContractCopies(new ScreenScope());
  for (const each of [copies, next]) {
    each.takeFrom(elsewhere);
    expect(each.ossIds).toHaveLength(3);
    expect(each.ossIds.at(-1)).toBe('3');
  }
  // Submitted copies follow the contract passed in. Without '3' there, the two uploads remain.
  copies.takeFrom(contract);
  expect(copies.items).toHaveLength(2);

  // Each contract has its own copies.
  copies.takeFrom({ ...contract, id: '8' });
  expect(copies.items).toHaveLength(0);
  // No pick is queued, so the picker answers undefined. Contract 7 must still have its two copies
  // afterwards.
  await copies.add();
  copies.takeFrom(contract);
  expect(copies.items).toHaveLength(2);
});

test('an upload continues after its page has closed, and blocks submitting until it is finished', async () => {
  await signIn(over);
  vi.mocked(showOptionSheet).mockResolvedValue('files');
  const open = () => {
    const copies = new ContractCopies(new ScreenScope());
    copies.takeFrom({ id: '9', copies: [], isOpen: true });
    return copies;
  };
  const first = open();
  vi.mocked(pickDocuments).mockResolvedValueOnce([file('第一页.pdf')]);
  const answerNow = holdNextAnswer('/oss/upload');
  const adding = first.add();
  // Waits until the upload request is under way. Opening the second page earlier might miss it.
  await answerNow.reached;
  const second = open();
  const send = vi.fn(async (_ossIds: string[]) => {});
  const submission = {
    question: { title: '', message: '', confirmLabel: '' },
    done: '已提交',
    send,
    reload: async () => {},
  };
  // The unfinished upload belongs to the other page, but to the same contract, so it blocks this
  // submission before `send` is called.
  await second.submit(submission);
  expect([toasts.current?.text, send.mock.calls.length]).toEqual(['附件仍在上传，请稍候再提交', 0]);
  answerNow();
  await adding;
  vi.mocked(pickDocuments).mockResolvedValueOnce([file('第二页.pdf', 9)]);
  await second.add();
  await second.submit(submission);
  // One id comes from the upload that the first page began, the other from the second page.
  expect(send.mock.calls[0]![0]).toHaveLength(2);
});

async function openDeposit(index = 0) {
  const contract = (await fetchContractArchive())[index]!;
  const screen = new ContractDepositScreen(new ScreenScope(), contract.contractNo);
  await screen.load();
  return screen;
}

test('a refund that was requested on another phone meanwhile is not asked for again', async () => {
  await signIn(over);
  const screen = await openDeposit();
  const { world } = sandbox;
  // Requested directly in the sandbox's records, so the screen still believes that no refund is
  // under way.
  requestRefund(world, contractsOf(world, accountWith(world, over!)).at(-1)!);
  // Forgets confirmations from earlier tests, which would spoil the count below.
  vi.mocked(showConfirmDialog).mockClear();
  await screen.requestRefund();
  expect(showConfirmDialog).toHaveBeenCalledOnce();
  expect(toasts.current?.text).toBe('退款申请正在审核');
  await expect.poll(() => screen.deposit?.refundStatus).toBe('PENDING');
});

test('a double tap pays the missing deposit once, also after a wrong password, which activates the renewal', async () => {
  await signIn(unpaid);
  const screen = await openDeposit();
  // Amounts are in hundredths of a yuan: the gap of 12_000 is the ¥120.00 asked for below, and
  // with the 18_000 held it makes the 30_000 paid at the end.
  expect(screen.deposit).toMatchObject({ canPay: true, scopes: [{ gap: 12_000, held: 18_000 }] });
  vi.mocked(showOptionSheet).mockImplementation(async ({ options }) => options[0]!.value);
  sandbox.control.payApps({ outcome: 'cancelled' });
  await screen.pay();
  expect(toasts.current).toMatchObject({ text: '已取消支付', tone: 'info' });

  sandbox.control.payApps({ outcome: 'paid' });
  vi.mocked(showOptionSheet).mockClear();
  vi.mocked(askFundPassword).mockClear();
  vi.mocked(askFundPassword).mockResolvedValueOnce('000000');
  // The second tap must do nothing, hence one option sheet. The two password prompts come from the
  // wrong first password, and both must name the same amount.
  await Promise.all([screen.pay(), screen.pay()]);
  expect(showOptionSheet).toHaveBeenCalledOnce();
  const question = { details: { 1: ['本次缴纳', '¥120.00'] } };
  expect(vi.mocked(askFundPassword).mock.calls).toMatchObject([[question], [question]]);
  expect(toasts.current?.text).toBe('保证金已缴纳');
  expect(screen.deposit).toMatchObject({ canPay: false, paid: 30_000 });
  expect(await fetchContractArchive()).toMatchObject([{ status: 'ACTIVE' }, { status: 'EXPIRED' }]);
});

test('a deposit that was paid on another page meanwhile is not paid again', async () => {
  await signIn(penalised);
  // Both pages load before either pays, so `other` still shows a deposit that is due.
  const [one, other] = [await openDeposit(), await openDeposit()];
  await one.pay();
  await other.pay();
  expect(toasts.current?.text).toBe('保证金已足额，无需再缴纳');
});

test('a payment whose result the app never received is not repeated', async () => {
  await signIn(unpaid);
  sandbox.control.deductDeposit({ phone: unpaid!, yuan: 120 });
  const screen = await openDeposit();
  sandbox.control.payApps({ outcome: 'paidSilently' });
  // Not awaited, because the app gets no result for this payment. The backend is polled instead to
  // learn when the money has arrived.
  void screen.pay();
  const isPaid = async () => (await fetchContractDeposit(screen.deposit!.contractNo)).canPay === false;
  await vi.waitUntil(isPaid, { timeout: 20_000, interval: 300 });
  // Ends the first page, so the check below depends on what a newly opened one finds out.
  screen.scope.close();

  vi.mocked(askFundPassword).mockClear();
  await (await openDeposit()).pay();
  expect(askFundPassword).not.toHaveBeenCalled();
  expect(toasts.current?.text).toBe('保证金已缴纳');
});

test('if the deposit increases while the password dialog is open, the new amount is shown before charging', async () => {
  await signIn(unpaid);
  const deduct = (yuan: number) => sandbox.control.deductDeposit({ phone: unpaid!, yuan });
  deduct(120);
  const screen = await openDeposit();
  sandbox.control.payApps({ outcome: 'paid' });
  vi.mocked(askFundPassword).mockClear();
  // The deposit falls by another ¥100 before the password is returned. The first password must not
  // be used for either amount: a second prompt has to show 120 + 100 = ¥220.00 first.
  vi.mocked(askFundPassword).mockImplementationOnce(async () => {
    deduct(100);
    return '135790';
  });
  await screen.pay();
  const amounts = vi.mocked(askFundPassword).mock.calls.map(([{ details }]) => details?.[1]?.[1]);
  expect(amounts).toEqual(['¥120.00', '¥220.00']);
  expect(toasts.current?.text).toBe('保证金已缴纳');
});
