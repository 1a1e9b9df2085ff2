/*
 * Contract data is followed from raw JSON to the screens. The earlier tests pass partial records
 * to the readers and compare the derived texts, amounts and counts, without signing in. The last
 * two sign in to the sandbox and check the shared page stack, the toasts and the reloading of
 * contracts.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { pages } from '@/app/navigation/pages';
import { connectSandbox, loseNextAnswer, signIn } from '@/core/testing';
import { replaceAll } from '@/ui_kit/navigation';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { providerCentreStore } from '../centre/provider_centre_store';
import { readOperationsProfile } from '../centre/provider_record';
import { contractScopeLabel, readProviderContract, readSigningContract } from './contract_records';
import { fetchContractArchive, postRenewalRequest } from './contracts_api';
import { attachmentKind, attachmentTitle } from './copies/attachment';
import { depositAmountDue, readContractDeposit } from './deposit_records';
import { ContractDetailScreen } from './pages/contract_detail_screen';
import { MyContractsScreen } from './pages/my_contracts_screen';
import { contractCounts, readinessOf } from './pages/shop_readiness';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());

// Ids and URLs are paired by position before gaps are removed. The null id takes its URL 'c' with
// it, '2' stays with an empty URL, and '4' keeps 'd' instead of sliding onto 'c'.
test('copies keep their ids if one of them has no URL', () => {
  const contract = readSigningContract('')({
    id: 7,
    version: 'x',
    applicantAttachmentOssIds: ['1', '2', null, '4'],
    applicantAttachmentUrls: ['a', '', 'c', ' d '],
  });
  expect(contract).toMatchObject({ status: 'DRAFT', version: 0 });
  expect(contract?.applicantCopies).toEqual([
    { id: '1', url: 'a' },
    { id: '2', url: '' },
    { id: '4', url: 'd' },
  ]);
});

test('a scope without a name shows its game id, and blank regions are skipped', () => {
  const scope = { gameId: 12, serviceType: 'coaching', zoneNames: ['一区', ' ', '二区'] };
  expect(readProviderContract({ scopes: [scope] }).scopes.map(contractScopeLabel)).toEqual([
    '游戏 12 · 练 · 一区 / 二区',
  ]);
});

// Gaps do not offset each other: 300 and -50 yuan give 30_000 hundredths, not 25_000. Without
// scopes, 500 - 200 yuan gives the same amount.
test('the amount due is the sum of the gaps, or else the difference of the totals', () => {
  const scopes = [{ gapAmount: 300 }, { gapAmount: -50 }];
  expect(depositAmountDue(readContractDeposit({ scopes }))).toBe(30_000);
  expect(depositAmountDue(readContractDeposit({ requiredAmount: 500, paidAmount: '200' }))).toBe(30_000);
});

// A name that is itself a URL gives way to the decoded file name from the URL. If the name has no
// extension, the kind comes from the URL's path, without its query.
test.each([
  [{ name: 'HTTP 协议.PDF', url: 'https://a.b/1' }, 'HTTP 协议.PDF', 'pdf'],
  [{ name: 'https://a.b/x', url: 'https://a.b/files/%E5%90%88%E5%90%8C.jpg?e=1' }, '合同.jpg', 'image'],
  [{ name: '扫描件', url: 'https://a.b/1.jpg?sign=2' }, '扫描件', 'image'],
  [{ name: '', url: 'https://a.b/' }, '附件', 'other'],
])('the attachment %o is shown as %s', (attachment, title, kind) => {
  expect([attachmentTitle(attachment), attachmentKind(attachment)]).toEqual([title, kind]);
});

// The second and third rows differ in the contract number: without one there is nothing to top up,
// so the button leads to the progress. The lower-case status shows that spelling does not matter.
test.each([
  [{ canRequestRenewal: true }, '申请续约'],
  [{ renewalPending: true, renewalStatus: 'deposit_pending', renewalContractNo: 'C2' }, '补缴续约保证金'],
  [{ renewalPending: true, renewalStatus: 'DEPOSIT_PENDING' }, '查看续约进度'],
  [{ renewalPending: true, renewalStatus: 'REJECTED' }, '查看续约进度'],
  [{ renewalPending: true, renewalStatus: 'APPROVED' }, undefined],
  [{ contractType: 'RENEWAL', status: 'REJECTED' }, '查看续约进度'],
  [{ contractType: 'RENEWAL', status: 'ACTIVE' }, undefined],
])('a contract with %o has the button %s', (json, label) => {
  const screen = new ContractDetailScreen(new ScreenScope(), readProviderContract(json), true, () => {});
  expect(screen.renewalLabel).toBe(label);
});

test('a shop needs a contract, its deposit, a cover and a published page', () => {
  const contract = { effective: true, depositStatus: 'SUFFICIENT' };
  const shop = { coverOssId: '7', status: 'PUBLISHED' };
  const ready = (data: object) => readinessOf(readOperationsProfile(data));
  expect(ready({ contracts: [contract], shop })).toBe(4);
  expect(ready({ contracts: [{ ...contract, depositStatus: 'DEPOSIT_DEFICIENT' }], shop })).toBe(3);
  // Scores 2 without any contract: the cover counts, and so does the deposit, because no running
  // contract lacks one. The next line loses the point for the cover.
  expect(ready({ contracts: [], shop: { coverAssetId: 'violet' } })).toBe(2);
  expect(ready({ contracts: [], shop: { coverAssetId: 'default' } })).toBe(1);

  // The current time passed to contractCounts is 0, so `days` is the distance from now and a
  // negative value lies in the past. The four dates sit close to the limits, and two of them
  // count.
  const endsIn = (days: number) => readProviderContract({ status: 'ACTIVE', endTime: days * 86_400_000 });
  const counts = contractCounts([endsIn(-0.5), endsIn(30.5), endsIn(31), endsIn(-1)], 0);
  expect(counts.at(-1)).toEqual(['即将到期', 2]);
});

test('a notice opens its contract once, and the list updates after a renewal request', async () => {
  await signIn(demoPhones.provider);
  const [contract] = await fetchContractArchive();
  // The spaces around the number must not prevent the match.
  const screen = new MyContractsScreen(new ScreenScope(), ` ${contract!.contractNo} `);
  await screen.load();
  expect(stack.top?.page).toBe(pages.contractDetail);
  expect(stack.top?.params).toMatchObject({ contract: { contractNo: contract!.contractNo }, ownView: true });
  // Loading again, as on a refresh, must not open the contract a second time.
  await screen.load();
  expect(stack.open).toHaveLength(1);

  await providerCentreStore.loadProviderCentre();
  replaceAll(pages.myContracts);
  const again = new MyContractsScreen(new ScreenScope(), contract!.contractNo);
  // Deliberately not awaited yet. The list and the opened contract must be there at once, from
  // data already held, before the request is answered.
  const loading = again.load();
  expect(again.archive?.contracts).toEqual(screen.archive?.contracts);
  expect(stack.top?.page).toBe(pages.contractDetail);
  await loading;

  await postRenewalRequest(contract!.contractNo);
  // `screen` is the first list, which nobody reloads here. It has to pick up the new contract by
  // itself.
  await expect.poll(() => screen.archive?.contracts).toHaveLength(4);
  replaceAll(pages.myContracts);
  await new MyContractsScreen(new ScreenScope(), 'C0').load();
  expect(toasts.current?.text).toContain('未找到合同 C0');
});

test('a contract opened from stale data is reloaded, and is renewed despite a lost response', async () => {
  await signIn('13600001100');
  const [contract] = await fetchContractArchive();
  // Contradicts the backend in status and renewal right, so the equality after loading proves that
  // the passed record was replaced.
  const old = { ...contract!, status: 'ACTIVE', canRequestRenewal: false };
  const screen = new ContractDetailScreen(new ScreenScope(), old, true, () => {});
  await screen.load();
  expect(screen.contract).toEqual(contract);

  // The request reaches the backend but its answer is lost. The user must still see success and
  // land on the renewal page.
  loseNextAnswer('/renewal-request');
  void screen.renew();
  await expect.poll(() => toasts.current?.text).toBe('续约申请已提交');
  expect(stack.top?.page).toBe(pages.contractRenewal);
});
