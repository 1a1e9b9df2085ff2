import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { ownAccountChanges } from '@/core/session/current_user';
import { notifySessionCleared } from '@/core/session/session_events';
import { connectSandbox, holdNextAnswer, signIn } from '@/core/testing';
import { preferences } from '@/platform/storage';
import { page, push } from '@/ui_kit/navigation';
import { accountsIn, demoPhones } from '../../../sandbox/accounts';
import { beansOf } from '../../../sandbox/wallet/books';
import { ledgerIn } from '../../../sandbox/wallet/ledger';
import { accountTokenOf, appStoreIn, purchaseRecord } from '../../../sandbox/wallet/payments/app_store';
import { holdPhone, silencePhone } from '../testing';
import { fetchWalletStatus } from '../wallet_status';
import { appleRecharge } from './apple_recharge';
import type { GoldBeanTier } from './recharge_order';
import { rechargeCreditText } from './recharge_texts';

let sandbox: Awaited<ReturnType<typeof connectSandbox>>;
let tiers: GoldBeanTier[];
/** The number of purchases that the user was told of. */
let credits: number;
const tier = (yuan: number) => tiers.find(({ coinCents }) => coinCents === yuan * 100)!;
const balance = async () => (await fetchWalletStatus()).balance;

beforeAll(async () => {
  sandbox = await connectSandbox();
  holdPhone(sandbox.world);
  preferences.write('kelvaro.platform', 'ios');
});
beforeEach(async () => {
  sandbox.control.payApps({ outcome: 'ask' });
  await notifySessionCleared();
  await signIn();
  tiers = await appleRecharge.loadTiers();
  credits = 0;
});
const stop = ownAccountChanges.listen(() => credits++);
afterEach(() => vi.useRealTimers());
afterAll(async () => {
  stop();
  preferences.remove('kelvaro.platform');
  globalThis.nativeShell = undefined;
  await sandbox.stop();
});

/** Makes a purchase that the App Store has not delivered yet. */
function sell(yuan: number, phone: string) {
  const account = accountsIn(sandbox.world).withPhone(phone)!;
  const purchase = appStoreIn(sandbox.world).sell(tier(yuan).productId, accountTokenOf(account));
  return { purchase, deliver: () => callApp('kelvaro/store_kit', 'onPurchases', [purchaseRecord(purchase)]) };
}

test('a purchase is credited once, finished, and announced; a second one has to wait', async () => {
  const before = await balance();
  const first = appleRecharge.purchase(tier(30));
  await expect(appleRecharge.purchase(tier(6))).rejects.toThrow('还有一笔充值正在处理');
  expect(await first).toMatchObject({ coinCents: 3_000 });
  expect(await balance()).toBe(before + 3_000);
  expect(credits).toBe(1);
  await vi.waitFor(() =>
    expect(
      appStoreIn(sandbox.world)
        .all()
        .every((one) => one.isFinished),
    ).toBe(true),
  );
});

test('a purchase whose verification fails once is verified again while the user waits', async () => {
  const before = await balance();
  sandbox.control.refuse({ path: '/app/wallet/iap/verify', times: 1 });
  expect(await appleRecharge.purchase(tier(30))).toMatchObject({ coinCents: 3_000 });
  expect(await balance()).toBe(before + 3_000);
});

test.each([
  ['cancelled', '已取消支付'],
  ['refused', 'Apple 支付失败，请稍后重试'],
] as const)('a purchase that is %s ends with "%s"', async (outcome, text) => {
  sandbox.control.payApps({ outcome });
  await expect(appleRecharge.purchase(tier(6))).rejects.toThrow(text);
});

test('a purchase that needs approval ends the wait, cannot be repeated, and is credited later', async () => {
  const notice = '购买正在等待批准，通过后自动生效';
  sandbox.control.payApps({ outcome: 'paidLate' });
  await expect(appleRecharge.purchase(tier(6))).rejects.toThrow(notice);
  await expect(appleRecharge.purchase(tier(6))).rejects.toThrow(notice);
  await vi.waitFor(() => expect(credits).toBe(1));
  sandbox.control.payApps({ outcome: 'paid' });
  await appleRecharge.purchase(tier(6));
});

test('an older purchase of another amount, even if delivered twice, does not end the wait', async () => {
  const before = await balance();
  sandbox.control.payApps({ outcome: 'silent' });
  const running = appleRecharge.purchase(tier(68));
  const { deliver } = sell(6, demoPhones.buyer);
  await deliver();
  await deliver();
  await vi.waitFor(() => expect(credits).toBe(1));
  expect(await balance()).toBe(before + 600);
  const late = sell(68, demoPhones.buyer);
  await late.deliver();
  expect(await running).toMatchObject({ coinCents: 6_800 });
});

test('without an answer the wait times out, and the beans are credited later', async () => {
  sandbox.control.payApps({ outcome: 'paidSilently' });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const running = appleRecharge.purchase(tier(6)).catch(({ message }) => message);
  await vi.waitFor(() => expect(appStoreIn(sandbox.world).all().at(-1)?.isFinished).toBe(false));
  await vi.advanceTimersByTimeAsync(300_000);
  expect(await running).toContain('支付结果确认超时');
  vi.useRealTimers();
  // The app restarts.
  await notifySessionCleared();
  await signIn();
  await appleRecharge.warmUp();
  await vi.waitFor(() => expect(credits).toBe(1));
});

test('the next purchase is credited even if the shell has never answered "finish"', async () => {
  await signIn(demoPhones.secondProvider);
  sandbox.control.payApps({ outcome: 'paid' });
  const endSilence = silencePhone('finish');
  await appleRecharge.purchase(tier(6));
  expect(await appleRecharge.purchase(tier(30))).toMatchObject({ coinCents: 3_000 });
  endSilence();
});

test('a purchase is announced only once, even if the App Store delivers it again after a restart', async () => {
  await signIn(demoPhones.orderService);
  sandbox.control.payApps({ outcome: 'paid' });
  const endSilence = silencePhone('finish');
  await appleRecharge.purchase(tier(6));
  endSilence();
  await notifySessionCleared();
  await signIn(demoPhones.orderService);
  await appleRecharge.warmUp();
  await vi.waitFor(() => expect(appStoreIn(sandbox.world).all().at(-1)?.isFinished).toBe(true));
  expect(credits).toBe(1);
});

test('the payment sheet does not open once the user has left or was told of a failure', async () => {
  const sheet = vi.spyOn(nativeShell!, 'call');
  const leave = () => void push(page(() => () => null));
  const fail = () => callApp('kelvaro/store_kit', 'onFailure', { code: 'storekit_error', message: '' });
  for (const [interrupt, text] of [
    [leave, '已取消支付'],
    [fail, 'App Store 暂时无法完成购买'],
  ] as const) {
    const answerNow = holdNextAnswer('/iap/order');
    const outcome = appleRecharge.purchase(tier(6)).catch(({ message }) => message);
    await answerNow.reached;
    await interrupt();
    answerNow();
    expect(await outcome).toContain(text);
  }
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(sheet.mock.calls.map(([, method]) => method)).not.toContain('buy');
  sheet.mockRestore();
});

test('a late failure to list earlier purchases does not end a new one', async () => {
  await notifySessionCleared();
  await signIn();
  const { call } = nativeShell!;
  let fail = () => {};
  nativeShell!.call = (channel, method, args) =>
    method === 'findUnfinished'
      ? new Promise((_, reject) => {
          fail = () => reject({ code: 'storekit_error' });
        })
      : call(channel, method, args);
  await appleRecharge.loadTiers();
  sandbox.control.payApps({ outcome: 'paid' });
  const answerNow = holdNextAnswer('/iap/order');
  const running = appleRecharge.purchase(tier(6));
  await answerNow.reached;
  fail();
  await new Promise((resolve) => setTimeout(resolve));
  answerNow();
  expect(await running).toMatchObject({ coinCents: 600 });
  nativeShell!.call = call;
});

test('no charge is mentioned if the App Store could not be opened', async () => {
  const { call } = nativeShell!;
  nativeShell!.call = async (channel, method, args) => {
    if (method === 'isAvailable') throw { code: 'storekit_error' };
    return call(channel, method, args);
  };
  await expect(appleRecharge.purchase(tier(6))).rejects.toThrow('App Store 当前不可用');
  nativeShell!.call = call;
});

test('a purchase delivered before the products were loaded is still credited', async () => {
  sell(6, demoPhones.buyer);
  await notifySessionCleared();
  await signIn();
  sandbox.control.refuse({ path: '/app/wallet/iap/products', times: 1 });
  await appleRecharge.warmUp();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(credits).toBe(0);
  await appleRecharge.loadTiers();
  await vi.waitFor(() => expect(credits).toBe(1));
});

test('another account that signs in during a purchase does not receive its beans', async () => {
  sandbox.control.payApps({ outcome: 'silent' });
  const running = appleRecharge.purchase(tier(6)).catch(({ message }) => message);
  const { purchase, deliver } = sell(6, demoPhones.buyer);
  await notifySessionCleared();
  expect(await running).toBe('登录状态已变化，充值处理已暂停');

  await signIn(demoPhones.provider);
  const before = await balance();
  await appleRecharge.warmUp();
  await deliver();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([await balance(), purchase.isFinished, credits]).toEqual([before, false, 0]);

  await notifySessionCleared();
  await signIn(demoPhones.buyer);
  await appleRecharge.warmUp();
  await vi.waitFor(() => expect(purchase.isFinished).toBe(true));
  expect(credits).toBe(1);
});

test("another account's purchases on the same iPhone need one order each, and are credited to their owner", async () => {
  // Those of earlier tests would be delivered as well.
  for (const sold of appStoreIn(sandbox.world).all()) sold.isFinished = true;
  const purchases = [sell(6, demoPhones.buyer).purchase, sell(30, demoPhones.buyer).purchase];
  await notifySessionCleared();
  await signIn(demoPhones.provider);
  const request = vi.spyOn(globalThis, 'fetch');
  const sent = (end: string) => request.mock.calls.filter(([url]) => String(url).endsWith(end)).length;
  await vi.waitFor(async () => {
    // Retries the verifications.
    await appleRecharge.warmUp();
    expect(sent('/iap/verify')).toBeGreaterThan(8);
  });
  expect(sent('/iap/order')).toBe(2);
  request.mockRestore();

  await notifySessionCleared();
  await signIn(demoPhones.buyer);
  await appleRecharge.warmUp();
  await vi.waitFor(() => expect(purchases.every(({ isFinished }) => isFinished)).toBe(true));
});

test('beans refunded by Apple after they were spent are deducted from a later purchase', async () => {
  await signIn(demoPhones.hr);
  await appleRecharge.purchase(tier(30));
  const status = await fetchWalletStatus();
  // All beans have been spent.
  const from = beansOf(accountsIn(sandbox.world).withPhone(demoPhones.hr)!);
  ledgerIn(sandbox.world).move({
    cents: status.balance,
    from,
    to: 'platform',
    out: { type: 'member_order' },
  });
  sandbox.control.refundByApple({ phone: demoPhones.hr });
  const order = await appleRecharge.purchase(tier(68));
  expect(rechargeCreditText(order)).toBe(
    '充值成功，到账 38.00 金豆，其中 30.00 金豆 已抵扣此前苹果退款的欠款',
  );
  expect(await balance()).toBe(3_800);
});
