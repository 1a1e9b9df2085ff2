import { afterEach, beforeEach, expect, test } from 'vitest';
import { demoPhones } from '../accounts';
import { type AppUser, appUser } from '../chat/people/app_user';
import { gamesIn } from '../games/games';
import { packagesOf, providerOf } from '../providers/providers';
import { storedPicture } from '../resources';
import type { Sandbox } from '../server';
import { startSandbox } from '../testing';
import { beansOf, escrowOf, incomeOf } from '../wallet/books';
import { ledgerIn } from '../wallet/ledger';
import { hour, type Order } from './order';
import { allOrders, ordersIn } from './orders';

let sandbox: Sandbox;
let buyer: AppUser;
let provider: AppUser;
let rival: AppUser;
let service: AppUser;
beforeEach(async () => {
  sandbox = await startSandbox();
  signIn();
});
afterEach(() => sandbox.stop());

function signIn() {
  const phones = [demoPhones.buyer, demoPhones.provider, demoPhones.secondProvider, demoPhones.orderService];
  [buyer, provider, rival, service] = phones.map((phone) => appUser(sandbox, phone)) as [
    AppUser,
    AppUser,
    AppUser,
    AppUser,
  ];
}

/** Moves the clock, and signs in again because the sessions have expired. */
function wait(hours: number) {
  sandbox.control.moveClock({ ms: hours * hour + 1000 });
  signIn();
}

const fundPassword = '135790';
const recordOf = (id: string): Order => ordersIn(sandbox.world).get(id)!;
const balanceOf = (book: Parameters<ReturnType<typeof ledgerIn>['balanceOf']>[0]) =>
  ledgerIn(sandbox.world).balanceOf(book);
const pay = (id: string, more = {}) =>
  buyer.ask(`POST /app/service-orders/${id}/pay`, { fundPassword, requestId: `pay ${id}`, ...more });
const act = (user: AppUser, id: string, action: string, more = {}) =>
  user.ask(`POST /app/service-orders/${id}/actions`, { action, version: recordOf(id).version, ...more });
const prove = (user: AppUser, id: string, proofKind: string, count = 1) => {
  const files = ['star-lobby', 'star-victory', 'rank-card'].slice(0, count);
  const ossIds = files.map((file) => storedPicture(sandbox.world, `pictures/${file}.webp`));
  return user.ask(`POST /app/service-orders/${id}/proofs`, {
    proofKind,
    ossIds,
    version: recordOf(id).version,
  });
};

/** A coaching order in the game that both providers offer. */
function coaching() {
  const { world } = sandbox;
  const star = gamesIn(world).find(({ gameCode }) => gameCode === 'star')!;
  const soldPackage = packagesOf(world, providerOf(world, provider.account)!).find(
    ({ gameId, serviceType }) => gameId === star.id && serviceType === 'COACHING',
  )!;
  return { soldPackage, zoneId: star.zones[0]!.id };
}

async function orderFromProvider(requestId = 'order'): Promise<string> {
  const { soldPackage, zoneId } = coaching();
  const { data } = await buyer.ask('POST /app/service-orders', {
    authorizationId: soldPackage.authorization.id,
    packageTemplateId: soldPackage.id,
    zoneId,
    requestId,
  });
  return data.id;
}

async function orderInHall(requestId = 'hall'): Promise<string> {
  const { soldPackage, zoneId } = coaching();
  const { data } = await buyer.ask('POST /app/service-orders/dispatch', {
    gameId: soldPackage.gameId,
    serviceType: soldPackage.serviceType,
    packageTemplateId: soldPackage.id,
    zoneId,
    requestId,
  });
  await pay(data.id);
  return data.id;
}

const grab = (user: AppUser, id: string) =>
  user.ask(`POST /app/service-orders/${id}/grab`, { version: recordOf(id).version });

/** The latest notices of a user, newest first. */
async function newsOf(user: AppUser): Promise<string[]> {
  const { rows } = await user.ask('GET /app/notice/page', { domain: 'ORDER', pageSize: 5 });
  return rows.map((row: { title: string }) => row.title);
}

/** The cards and signals that a user has received. */
const customMessagesOf = ({ heard }: AppUser) =>
  heard.flatMap(([name, message]) =>
    name === 'newMessage' && message.elemType === 2 ? [JSON.parse(message.elem.data)] : [],
  );

test('an order is not paid if its provider has been disabled since', async () => {
  const id = await orderFromProvider();
  sandbox.control.changeProvider({ phone: demoPhones.provider, status: 'DISABLED' });
  expect((await pay(id)).msg).toBe('大神暂时不能提供这项服务');
  expect(recordOf(id).status).toBe('PENDING_PAYMENT');
});

test('from the order to the review, both sides see the same state and the money is paid out correctly', async () => {
  const before = balanceOf(beansOf(buyer.account));
  const earned = balanceOf(incomeOf(provider.account));
  const rewarded = balanceOf(incomeOf(rival.account));
  const id = await orderFromProvider();
  expect(recordOf(id).status).toBe('PENDING_PAYMENT');
  expect((await pay(id)).data).toMatchObject({ status: 'WAITING_ACCEPT', viewerRole: 'BUYER' });
  expect(balanceOf(escrowOf(id))).toBe(8800);
  expect((await newsOf(provider))[0]).toBe('新订单待接单');

  await act(provider, id, 'ACCEPT');
  expect((await act(provider, id, 'START')).data.status).toBe('IN_SERVICE');
  expect((await act(provider, id, 'SUBMIT')).msg).toContain('凭证');
  expect((await prove(provider, id, 'FINISH')).msg).toContain('请先上传');
  await prove(provider, id, 'LOGIN');
  await prove(provider, id, 'FINISH', 2);
  const { data: submitted } = await act(provider, id, 'SUBMIT');
  expect([submitted.proofs.length, submitted.progress]).toEqual([3, 100]);
  expect((await act(buyer, id, 'CONFIRM')).data.status).toBe('REVIEW');
  await act(buyer, id, 'REVIEW', { rating: 5, reviewText: '讲得很细' });

  const { data } = await provider.ask(`GET /app/service-orders/${id}`);
  expect(data).toMatchObject({ status: 'COMPLETED', settledAmount: 70.4, reviewText: '讲得很细', rating: 5 });
  expect(data.events).toHaveLength(data.version);
  expect(balanceOf(beansOf(buyer.account))).toBe(before - 8800);
  expect(balanceOf(incomeOf(provider.account))).toBe(earned + 7040);
  // The other provider had referred the buyer.
  expect(balanceOf(incomeOf(rival.account))).toBe(rewarded + 440);
  expect(balanceOf(escrowOf(id))).toBe(0);
  expect(providerOf(sandbox.world, provider.account)!.reviews[0]!.content).toBe('讲得很细');

  const actions = customMessagesOf(provider)
    .filter(({ type, data: card }) => type === 'px_order_progress' && card.orderId === id)
    .map(({ data: card }) => card.action);
  expect(actions).toEqual(['ACCEPT', 'START', 'PROOF', 'PROOF', 'SUBMIT', 'CONFIRM', 'REVIEW']);
});

test('outsiders cannot see an order, and late actions return the reason', async () => {
  const id = await orderFromProvider();
  for (const call of ['GET /app/service-orders/X', 'POST /app/service-orders/X/actions']) {
    expect((await rival.ask(call.replace('X', id))).msg).toBe('订单不存在');
  }
  expect((await act(provider, id, 'CANCEL')).msg).toContain('没有权限');
  expect((await act(buyer, id, 'CONFIRM')).msg).toContain('状态已变化');
  const stale = { version: recordOf(id).version - 1 };
  expect((await act(buyer, id, 'CANCEL', stale)).msg).toContain('已更新');
  expect(recordOf(id).status).toBe('PENDING_PAYMENT');
});

test('repeated requests have an effect only once', async () => {
  const id = await orderFromProvider('twice');
  expect(await orderFromProvider('twice')).toBe(id);
  const before = balanceOf(beansOf(buyer.account));
  expect((await pay(id, { fundPassword: '000000' })).msg).toContain('资金密码错误');
  const answers = [await pay(id), await pay(id), await pay(id, { requestId: 'another' })];
  expect(answers.map(({ data }) => data.status)).toEqual(Array(3).fill('WAITING_ACCEPT'));
  expect(balanceOf(beansOf(buyer.account))).toBe(before - 8800);
});

test('only one of ten simultaneous grabs succeeds, and the hall is notified of new and grabbed orders', async () => {
  const { data: channel } = await provider.ask('GET /app/service-orders/hall/channel');
  provider.chat('join', { groupId: channel.groupId });
  const id = await orderInHall();
  const { data: open } = await provider.ask('GET /app/service-orders/hall');
  expect(open[0]).toMatchObject({ id, providerIncomeAmount: 70.4, counterpartImUserId: '' });

  const answers = await Promise.all(
    Array.from({ length: 10 }, (_, index) => grab(index % 2 ? provider : rival, id)),
  );
  const winner = recordOf(id).provider;
  const texts = answers.filter(({ code }) => code !== 200).map(({ msg }) => msg);
  expect(texts).toEqual(Array(5).fill('已被其他大神接单'));
  expect([provider.account, rival.account]).toContain(winner);

  const signals = customMessagesOf(provider).filter(({ schema, orderId }) => schema && orderId === id);
  expect(signals.map(({ event }) => event)).toEqual(['OPEN', 'CLOSED']);
});

test('providers who may not take an order get a code that tells what would help', async () => {
  const id = await orderInHall();
  const phone = demoPhones.provider;
  const refusal = async (changes: object) => {
    sandbox.control.changeProvider({ phone, ...changes });
    return (await grab(provider, id)).code;
  };
  expect(await refusal({ orderFull: true })).toBe(4291);
  expect(await refusal({ vipLevel: 0, orderFull: false })).toBe(4292);
  recordOf(id).offer.template!.minVipLevel = 3;
  expect(await refusal({ vipLevel: 2 })).toBe(4293);
  expect(recordOf(id).provider).toBeUndefined();
  expect(await refusal({ vipLevel: 3 })).toBe(200);
});

test('providers who reject too many orders are suspended, but may reject at the order limit', async () => {
  sandbox.control.orderRules({ maxRejectedPercent: 0 });
  const grabAfterRefusal = async (orderFull: boolean) => {
    const open = await orderInHall(`hall ${orderFull}`);
    const id = await orderFromProvider(`full ${orderFull}`);
    await pay(id);
    sandbox.control.changeProvider({ phone: demoPhones.provider, orderFull });
    await act(provider, id, 'REJECT');
    sandbox.control.changeProvider({ phone: demoPhones.provider, orderFull: false });
    return (await grab(provider, open)).msg;
  };
  expect([await grabAfterRefusal(true), await grabAfterRefusal(false)]).toEqual([
    '操作成功',
    '近 30 天拒单过多，暂时不能接单，回落后自动恢复',
  ]);
});

test('every wait has a time limit, and unserved orders are refunded', async () => {
  const [unpaid, asked, open] = [
    await orderFromProvider('unpaid'),
    await orderFromProvider('asked'),
    await orderInHall(),
  ];
  await pay(asked);
  wait(1);
  const statusOf = async (id: string) => (await buyer.ask(`GET /app/service-orders/${id}`)).data.status;
  expect([await statusOf(unpaid), await statusOf(asked), await statusOf(open)]).toEqual([
    'PENDING_PAYMENT',
    'WAITING_ACCEPT',
    'CANCELLED',
  ]);
  wait(24);
  await buyer.ask('GET /app/wallet/balance/logs');
  expect([recordOf(unpaid).status, recordOf(asked).status]).toEqual(['CANCELLED', 'CANCELLED']);
  for (const id of [unpaid, asked, open]) {
    const entries = ledgerIn(sandbox.world).entriesOf(beansOf(buyer.account));
    const own = entries.filter(({ bizId }) => bizId === recordOf(id).orderNo);
    expect(own.reduce((sum, { cents }) => sum + cents, 0)).toBe(0);
    expect(balanceOf(escrowOf(id))).toBe(0);
  }
});

test('the time limits of a frozen order are paused and continue afterwards', async () => {
  sandbox.control.orderRules({ homeSelfService: false });
  const id = await orderInHall();
  const desk = `/app/staff/order/orders/${id}`;
  expect((await service.ask(`GET ${desk}`)).data.status).toBe('PENDING_DISPATCH');
  await service.ask(`POST ${desk}/publish`);
  wait(0.5);
  await service.ask(`POST ${desk}/freeze`, { reason: '核查' });
  const frozen = JSON.stringify(recordOf(id).events);
  wait(1000);
  expect((await buyer.ask(`GET /app/service-orders/${id}`)).data).toMatchObject({
    status: 'HALL_OPEN',
    frozen: '1',
  });
  expect(JSON.stringify(recordOf(id).events)).toBe(frozen);

  await service.ask(`POST ${desk}/unfreeze`, { reason: '已核实' });
  wait(0.4);
  expect((await buyer.ask(`GET /app/service-orders/${id}`)).data.status).toBe('HALL_OPEN');
  wait(0.2);
  expect((await buyer.ask(`GET /app/service-orders/${id}`)).data.status).toBe('CANCELLED');
});

test('a dispute pauses an order, and its verdict divides the price', async () => {
  const id = await orderInHall();
  await grab(provider, id);
  const dispute = (user: AppUser) =>
    user.ask(`POST /app/service-orders/${id}/disputes`, { reason: '没有按时上线', evidenceOssIds: [] });
  const { data } = await dispute(buyer);
  expect(data).toMatchObject({ status: 'DISPUTE', dispute: { status: 'OPEN', canCancel: true } });
  const group = recordOf(id).group!;
  expect(group.members()).toEqual([buyer.account, provider.account, service.account]);

  const withdraw = (user: AppUser, version: number) =>
    user.ask(`POST /app/service-orders/disputes/${data.dispute.id}/cancel`, { reason: '说清楚了', version });
  expect((await withdraw(provider, 0)).msg).toContain('只有发起方');
  expect((await withdraw(buyer, 0)).data).toMatchObject({ status: 'ACCEPTED', groupChatId: '' });
  expect(group.isDissolved).toBe(true);

  const before = balanceOf(beansOf(buyer.account));
  await dispute(provider);
  sandbox.control.decideDispute({ order: id, status: 'PROCESSING' });
  expect((await buyer.ask(`GET /app/service-orders/${id}`)).data.dispute.canCancel).toBe(false);
  sandbox.control.decideDispute({ order: id, status: 'RESOLVED', refund: 28, reason: '各担一部分' });
  expect(recordOf(id).status).toBe('COMPLETED');
  expect(balanceOf(beansOf(buyer.account))).toBe(before + 2800);
  expect(recordOf(id).settled!.incomes.get(provider.account)).toBe(4800);
  expect(balanceOf(escrowOf(id))).toBe(0);
});

test('buyers can request after-sales service until it is decided, and providers keep their income', async () => {
  const review = allOrders(sandbox.world).find(
    ({ status, buyer: by, provider: who }) =>
      status === 'REVIEW' && by === buyer.account && who === provider.account,
  )!;
  const ask = () => buyer.ask(`POST /app/service-orders/${review.id}/disputes`, { reason: '少打了一局' });
  const income = balanceOf(incomeOf(provider.account));
  const { data } = await ask();
  await buyer.ask(`POST /app/service-orders/disputes/${data.dispute.id}/cancel`, { reason: '算了' });
  expect((await ask()).code).toBe(200);
  sandbox.control.decideDispute({ order: review.id, status: 'RESOLVED', refund: 20 });
  expect(review.status).toBe('COMPLETED');
  const { data: seen } = await provider.ask(`GET /app/service-orders/${review.id}`);
  expect(seen.providerIncomeAmount).toBe(seen.settledAmount);
  expect(balanceOf(incomeOf(provider.account))).toBe(income);
  expect((await ask()).code).not.toBe(200);
});

test('an external order is entered once, claimed once, and refunded outside', async () => {
  const { soldPackage, zoneId } = coaching();
  const enter = (requestId: string) =>
    service.ask('POST /app/staff/order/orders', {
      gameId: soldPackage.gameId,
      serviceType: soldPackage.serviceType,
      packageTemplateId: soldPackage.id,
      zoneId,
      externalOrderNo: 'WX1',
      requestId,
    });
  const bind = (user: AppUser) =>
    user.ask('POST /app/service-orders/external/bind', { externalOrderNo: 'WX1' });
  const { data: orderNo } = await enter('a');
  expect((await enter('a')).data).toBe(orderNo);
  expect((await enter('b')).msg).toContain('已经录入');
  const order = allOrders(sandbox.world).find((one) => one.orderNo === orderNo)!;

  await service.ask(`POST /app/staff/order/orders/${order.id}/cancel`, { reason: '录错' });
  expect((await bind(buyer)).msg).toContain('第三方订单已取消');
  const { data: again } = await enter('c');
  expect((await bind(buyer)).data).toMatchObject({ orderNo: again, viewerRole: 'BUYER' });
  expect((await bind(rival)).msg).toContain('已被其他账号认领');

  const { id } = allOrders(sandbox.world).find((one) => one.orderNo === again)!;
  await grab(provider, id);
  const joined = async () => (await buyer.ask(`GET /app/service-orders/${id}`)).data.groupChatId !== '';
  expect(await joined()).toBe(false);
  await buyer.ask(`POST /app/service-orders/${id}/group/join`);
  expect(await joined()).toBe(true);

  const beans = balanceOf(beansOf(buyer.account));
  await buyer.ask(`POST /app/service-orders/${id}/disputes`, { reason: '没来' });
  sandbox.control.decideDispute({ order: id, status: 'RESOLVED', refund: 88 });
  const desk = `/app/staff/order/orders/${id}`;
  expect((await service.ask(`GET ${desk}`)).data.externalRefundPending).toBe(true);
  await service.ask(`POST ${desk}/external-refund`, { remark: '已退' });
  expect([balanceOf(escrowOf(id)), balanceOf(beansOf(buyer.account))]).toEqual([0, beans]);
});

test('pages of a list have no gaps, even if orders change meanwhile', async () => {
  const page = (cursor = '') =>
    buyer.ask('GET /app/service-orders/page', {
      side: 'buyer',
      statuses: 'REVIEW,COMPLETED',
      limit: 10,
      cursor,
    });
  const first = (await page()).data;
  const last = first.rows.at(-1).id;
  recordOf(last).status = 'DISPUTE';
  const second = (await page(first.nextCursor)).data;
  const ids = [...first.rows, ...second.rows].map(({ id }) => id);
  expect([first.nextCursor, new Set(ids).size]).toEqual([last, 20]);
  const { data: counts } = await buyer.ask('GET /app/service-orders/status-counts', { side: 'buyer' });
  expect(counts).toMatchObject({ PENDING_PAYMENT: 1, DISPUTE: 2, COMPLETED: 26 });
});
