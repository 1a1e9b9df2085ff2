import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { formatBeans } from '@/core/money';
import { loadCurrentUserRecord } from '@/core/session/current_user';
import { connectSandbox, holdNextAnswer, loseLineAt, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import { accountWith } from '../../../sandbox/control';
import { premiumNumbers } from '../../../sandbox/premium_ids/premium_numbers';
import { walletsIn } from '../../../sandbox/wallet/wallets';
import { type PremiumIdOffer, readPremiumIdBuyer, readPremiumIdOffer } from './premium_id_api';
import { PremiumIdStoreScreen } from './premium_id_store_screen';

test('missing fields have defaults, and an invalid price is refused', () => {
  expect(readPremiumIdOffer({ id: 7, username: ' 88 ', premium_price: 12.5 })).toEqual({
    id: '7',
    username: '88',
    premiumLevel: 'B',
    price: 1250,
  });
  expect(readPremiumIdBuyer({ userName: '88', walletStatus: 3, balance: '12.340' })).toMatchObject({
    nickname: '88',
    canPay: true,
    balance: 1234,
  });
  expect(readPremiumIdBuyer({ walletStatus: 2 })).toMatchObject({ username: '--', canPay: false });
  expect(() => readPremiumIdBuyer({ balance: '12.345' })).toThrow('钱包余额精度超过分');
});

let sandbox: Awaited<ReturnType<typeof connectSandbox>>;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
beforeEach(() => {
  toasts.current = undefined;
  for (const layer of stack.open) layer.close();
});
afterAll(() => sandbox.stop());

async function openStore(phone: string = demoPhones.buyer) {
  await signIn(phone);
  const screen = new PremiumIdStoreScreen(new ScreenScope());
  await screen.load();
  return screen;
}

async function answer(kind: string, result?: unknown) {
  await vi.waitFor(() => expect(stack.top?.page.kind).toBe(kind));
  stack.top!.close(result);
}

/** Opens the purchase sheet and taps its button. */
async function buy(screen: PremiumIdStoreScreen, offer: PremiumIdOffer) {
  await screen.preview(offer);
  const sheet = stack.top!;
  expect(sheet.params).toMatchObject({ offer });
  return { sheet, bought: screen.buy(offer, sheet.close) };
}

const numbers = ({ offers }: PremiumIdStoreScreen) => offers.rows.map(({ username }) => username);

test('typing triggers one search, and a response for an old filter is ignored', async () => {
  const screen = await openStore();
  const asked = vi.fn();
  screen.scope.listen(
    () => screen.offers.isRefreshing,
    (isAsking) => isAsking && asked(),
  );
  for (const text of ['8', '88', '888']) screen.type(text);
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  await vi.waitFor(() => expect(numbers(screen)).toContain('666888'));
  expect(numbers(screen).every((number) => number.includes('888'))).toBe(true);
  screen.type('888 ');
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(asked).toHaveBeenCalledOnce();
  screen.chooseLevel('S');
  screen.chooseLevel('B');
  screen.chooseLevel('B');
  await vi.waitFor(() => expect(numbers(screen)).toEqual(['1998888']));
  expect(asked).toHaveBeenCalledTimes(2);

  screen.type('');
  screen.chooseLevel('');
  await vi.waitFor(() => expect(numbers(screen).some((number) => !number.includes('888'))).toBe(true));
});

test('if a level fails to load, the numbers of the previous one are not shown', async () => {
  const screen = await openStore();
  sandbox.control.refuse({ path: '/app/premiumId/store/page', msg: '太多人了' });
  screen.chooseLevel('S');
  await vi.waitFor(() => expect(screen.failure).toBe('太多人了'));
  expect(screen.offers.rows).toEqual([]);
  await screen.load();
  expect(screen.offers.rows.every(({ premiumLevel }) => premiumLevel === 'S')).toBe(true);
});

test('a purchased number is shown at once, and one that was just sold disappears', async () => {
  const screen = await openStore();
  screen.chooseLevel('B');
  await vi.waitFor(() => expect(numbers(screen)[0]).toBe('1314521'));
  const [sold, offer] = screen.offers.rows as [
    (typeof screen.offers.rows)[0],
    (typeof screen.offers.rows)[0],
  ];
  sandbox.control.takePremiumId({ phone: demoPhones.hr, username: sold.username });
  const late = await buy(screen, sold);
  await answer('dialog', '135790');
  await late.bought;
  expect(toasts.current?.text).toContain('手慢了');
  expect(numbers(screen)).not.toContain(sold.username);

  const { price } = offer;
  const onSale = premiumNumbers.find(({ username }) => username === offer.username)!;
  Object.assign(onSale, { priceCents: price + 500 });
  onTestFinished(() => void Object.assign(onSale, { priceCents: price }));
  const { bought } = await buy(screen, offer);
  for (const cents of [price, price + 500]) {
    const details = [
      ['靓号', offer.username],
      ['金额', formatBeans(cents)],
    ];
    await vi.waitFor(() => expect(stack.top?.params).toMatchObject({ details }));
    stack.top!.close('135790');
  }
  await bought;
  expect(toasts.current?.text).toBe(`已更换为 ${offer.username}`);
  await vi.waitFor(() =>
    expect(screen.buyer).toMatchObject({ username: offer.username, isPremiumId: true, premiumLevel: 'B' }),
  );
  expect(loadCurrentUserRecord()?.username).toBe(offer.username);
});

test('the purchase sheet stays open until the fund password is right', async () => {
  const screen = await openStore();
  const offer = screen.offers.rows.at(-1)!;
  const { sheet, bought } = await buy(screen, offer);
  await answer('dialog', '000000');
  await bought;
  expect([toasts.current?.text, stack.top]).toEqual([expect.stringContaining('资金密码错误'), sheet]);
  for (const password of [undefined, '135790']) {
    expect(stack.top).toBe(sheet);
    const again = screen.buy(offer, sheet.close);
    await answer('dialog', password);
    await again;
  }
  expect([toasts.current?.text, stack.top]).toEqual([`已更换为 ${offer.username}`, undefined]);
});

test('while the result of a purchase is unknown, no other number is offered', async () => {
  const screen = await openStore();
  const [offer, other] = screen.offers.rows.slice(-2) as [PremiumIdOffer, PremiumIdOffer];
  const { bought } = await buy(screen, offer);
  const restoreLine = loseLineAt('/purchase');
  await answer('dialog', '135790');
  await bought;
  await screen.preview(other);
  restoreLine();
  expect([toasts.current?.text, stack.top]).toEqual(['服务暂时不可用，请稍后重试', undefined]);
  await screen.preview(other);
  expect([toasts.current?.text, stack.top]).toEqual([`已更换为 ${offer.username}`, undefined]);
});

test('beans that have arrived since the shop opened count, and the purchase goes on after Back', async () => {
  const screen = await openStore();
  screen.buyer = { ...screen.buyer, balance: 0 };
  const offer = screen.offers.rows.at(-1)!;
  const { bought } = await buy(screen, offer);
  const letRead = holdNextAnswer(`username=${offer.username}`);
  await answer('dialog', '135790');
  await letRead.reached;
  screen.scope.close();
  letRead();
  await bought;
  expect(toasts.current?.text).toBe(`已更换为 ${offer.username}`);
});

test('users open their wallet and recharge it first, and then continue in the sheet', async () => {
  const screen = await openStore(demoPhones.newcomer);
  const { sheet, bought } = await buy(screen, screen.offers.rows[0]!);
  await vi.waitFor(() => expect(stack.top?.page.name).toBe('wallet'));
  walletsIn(sandbox.world).of(accountWith(sandbox.world, demoPhones.newcomer)).status = '3';
  stack.top!.close();
  await bought;
  expect(screen.buyer).toMatchObject({ canPay: true, balance: 0 });
  const recharged = screen.buy(screen.offers.rows[0]!, sheet.close);
  await vi.waitFor(() => expect(stack.top?.params).toEqual({ action: 'recharge' }));
  stack.top!.close();
  await recharged;
  expect(stack.top).toBe(sheet);
});

test('a closed shop is empty', async () => {
  sandbox.control.features({ premiumIdPurchaseEnabled: false });
  const screen = await openStore();
  expect([screen.isOnSale, screen.offers.rows, screen.isLoading]).toEqual([false, [], false]);
});
