import { afterEach, beforeEach, expect, test } from 'vitest';
import { demoPhones } from '../../accounts';
import { type AppUser, appUser } from '../../chat/people/app_user';
import { gamesIn } from '../../games/games';
import { providerOf } from '../../providers/providers';
import type { Authorization } from '../../providers/rights/authorization';
import type { Sandbox } from '../../server';
import { receptionsIn } from '../../staff/reception';
import { startSandbox } from '../../testing';
import { beansOf } from '../../wallet/books';
import { ledgerIn } from '../../wallet/ledger';
import { hour } from '../order';
import { allQuotes, childrenOf, isOpen, isTalk, quotesIn } from './quote';

let sandbox: Sandbox;
let buyer: AppUser;
let provider: AppUser;
let service: AppUser;
beforeEach(async () => {
  sandbox = await startSandbox();
  signIn();
});
afterEach(() => sandbox.stop());

function signIn() {
  buyer = appUser(sandbox, demoPhones.buyer);
  provider = appUser(sandbox, demoPhones.provider);
  service = appUser(sandbox, demoPhones.orderService);
}

const star = () => gamesIn(sandbox.world).find(({ gameCode }) => gameCode === 'star')!;
const work = () => ({
  title: '周末冲分',
  description: '两小时',
  amount: '66.50',
  gameId: star().id,
  serviceType: 'COACHING',
  zoneId: star().zones[0]!.id,
});
const pay = (id: string, version: number) =>
  buyer.ask(`POST /app/order-quotes/${id}/pay`, { version, fundPassword: '135790', requestId: id });
const lastTextTo = ({ heard }: AppUser) =>
  heard.findLast(([name, message]) => name === 'newMessage' && message.elemType === 1)?.[1];

test('a consultation with customer service leads to an order in the hall', async () => {
  const newcomer = appUser(sandbox, demoPhones.newcomer);
  const wish = { gameId: star().id, serviceType: 'COMPANION', csPreference: 'RETURN', requestId: 'a' };
  const odd = { ...wish, serviceType: 'constructor' };
  expect((await newcomer.ask('POST /app/order-quotes/requirements', odd)).code).toBe(500);
  const { data: consultation } = await newcomer.ask('POST /app/order-quotes/requirements', wish);
  expect(consultation).toMatchObject({
    orderSource: 'HOME_CUSTOM',
    status: 'REQUESTED',
    issuerImUserId: service.id,
  });
  const again = await newcomer.ask('POST /app/order-quotes/requirements', { ...wish, requestId: 'b' });
  expect(again.data.id).toBe(consultation.id);

  const waiting = async () =>
    (await service.ask('GET /app/order-quotes/awaiting-accept')).data.map(({ id }: { id: string }) => id);
  expect(await waiting()).toContain(consultation.id);
  await service.ask(`POST /app/order-quotes/${consultation.id}/accept`);
  expect(await waiting()).not.toContain(consultation.id);
  expect(lastTextTo(newcomer)).toMatchObject({ elem: { text: expect.stringContaining('订单客服') } });
  const other = { ...wish, csPreference: 'OTHER', requestId: 'c' };
  expect((await newcomer.ask('POST /app/order-quotes/requirements', other)).code).toBe(4092);

  const offer = { ...work(), buyerPublicUserId: newcomer.id };
  const { data: sent } = await service.ask('POST /app/order-quotes/direct', offer);
  expect(sent).toMatchObject({ parentQuoteId: consultation.id, status: 'SENT', amount: 66.5 });
  const tasks = async () => (await newcomer.ask('GET /app/notice/unreadCounts')).data.actionRequired;
  expect(await tasks()).toBe(1);
  await newcomer.ask(`POST /app/order-quotes/${consultation.id}/cancel`);
  expect(await tasks()).toBe(0);
  const reasonFor = async (user: AppUser) =>
    (await user.ask(`GET /app/order-quotes/${consultation.id}`)).data.endReason;
  expect([await reasonFor(newcomer), await reasonFor(service)]).toEqual(['你已结束咨询', '对方已结束咨询']);
  const { data: states } = await newcomer.ask('GET /app/order-quotes/card-states', { ids: sent.id });
  expect(states).toEqual([{ quoteId: sent.id, status: 'CANCELLED' }]);
});

test('paying creates one order, which goes to the provider who offered it, or to the hall for customer service', async () => {
  const direction = providerOf(sandbox.world, provider.account)!.authorizations.find(
    ({ gameId, serviceType }) => gameId === star().id && serviceType === 'COACHING',
  )!;
  const buyerPublicUserId = buyer.id;
  const own = { ...work(), authorizationId: direction.id, buyerPublicUserId };
  expect((await provider.ask('POST /app/order-quotes/provider', { ...own, amount: '0.5' })).msg).toContain(
    '1 ~ 5000',
  );
  const { data: custom } = await provider.ask('POST /app/order-quotes/provider', own);
  const before = ledgerIn(sandbox.world).balanceOf(beansOf(buyer.account));
  expect((await pay(custom.id, custom.version + 1)).msg).toContain('已更新');
  const { data: order } = await pay(custom.id, custom.version);
  expect(order).toMatchObject({
    status: 'ACCEPTED',
    orderSource: 'CUSTOM_ORDER',
    masterName: '南枝',
    buyerNote: '两小时',
  });
  expect((await pay(custom.id, custom.version)).data.id).toBe(order.id);
  expect(ledgerIn(sandbox.world).balanceOf(beansOf(buyer.account))).toBe(before - 6650);

  const { data: direct } = await service.ask('POST /app/order-quotes/direct', {
    ...work(),
    buyerPublicUserId,
  });
  const { data: open } = await pay(direct.id, direct.version);
  expect(open).toMatchObject({ status: 'HALL_OPEN', csStaffName: '思语' });
  const { data: atDesk } = await service.ask(`GET /app/staff/order/orders/${open.id}`);
  expect(atDesk).toMatchObject({ buyerNote: '两小时', serviceSpec: '' });
});

test('unpaid offers expire, and each offer extends the consultation', async () => {
  const { data: direct } = await service.ask('POST /app/order-quotes/direct', {
    ...work(),
    buyerPublicUserId: buyer.id,
  });
  const consultation = direct.parentQuoteId;
  sandbox.control.moveClock({ ms: 23 * hour });
  signIn();
  await service.ask('POST /app/order-quotes/direct', { ...work(), buyerPublicUserId: buyer.id });
  sandbox.control.moveClock({ ms: 2 * hour });
  signIn();
  const { data } = await buyer.ask(`GET /app/order-quotes/${consultation}`);
  expect(data).toMatchObject({ status: 'REQUESTED', pendingCount: 1 });
  expect((await pay(direct.id, direct.version)).msg).toContain('已失效');
  for (const user of [buyer, service]) {
    const { rows } = await user.ask('GET /app/notice/page', { domain: 'ORDER' });
    expect(rows.map(({ title }: { title: string }) => title)).toContain('报价已超时');
  }
  const end = (id: string) => service.ask(`POST /app/order-quotes/${id}/cancel`);
  expect((await end(direct.id)).msg).toContain('超时未支付');
  sandbox.control.moveClock({ ms: 25 * hour });
  signIn();
  expect((await end(consultation)).msg).toContain('没有新进展');
});

test.each([
  ['whose contract has ended', () => sandbox.control.endContracts({ phone: demoPhones.provider })],
  [
    'whose deposit is short',
    (direction: Authorization) =>
      sandbox.control.deductDeposit({ phone: demoPhones.provider, yuan: 10, direction }),
  ],
  [
    'who is disabled',
    () => sandbox.control.changeProvider({ phone: demoPhones.provider, status: 'DISABLED' }),
  ],
])('a provider %s is not paid', async (_, loseRight) => {
  const { authorizations } = providerOf(sandbox.world, provider.account)!;
  const direction = authorizations.find(({ status }) => status === 'ACTIVE')!;
  const { id, gameId, zoneIds } = direction;
  const offer = { ...work(), gameId, zoneId: zoneIds[0], authorizationId: id, buyerPublicUserId: buyer.id };
  const { data: quote } = await provider.ask('POST /app/order-quotes/provider', offer);
  loseRight(direction);
  expect((await pay(quote.id, quote.version)).msg).toBe('大神暂时不能提供这项服务');
});

test('a buyer stays with a busy staff member, and with an offline one who has sent an offer', async () => {
  const talk = allQuotes(sandbox.world).find(
    (quote) => isTalk(quote) && isOpen(quote) && quote.buyer === buyer.account,
  )!;
  const isOfflineWhen = async (workStatus: string) => {
    receptionsIn(sandbox.world).order.workStatus = workStatus;
    return (await buyer.ask(`GET /app/order-quotes/${talk.id}`)).data.csOffline;
  };
  for (const offer of childrenOf(sandbox.world, talk)) quotesIn(sandbox.world).delete(offer.id);
  expect([await isOfflineWhen('BUSY'), await isOfflineWhen('OFFLINE')]).toEqual([false, true]);
  await service.ask('POST /app/order-quotes/direct', { ...work(), buyerPublicUserId: buyer.id });
  expect(await isOfflineWhen('OFFLINE')).toBe(false);
});
