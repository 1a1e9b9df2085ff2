/*
 * Tests the career of a provider through the app's routes: application, contract, deposit,
 * renewal, refund, suspension and ban. Users act through `ask`, the platform answers through
 * `control`, and a deposit counts only once `arrive` has paid the order that `pay` created. Each
 * test has its own sandbox, so it can move the clock and change seeded accounts freely. After
 * moving the clock, the tests ask through a newly built `appUser`. Contract lists come newest
 * first, and routes give amounts in yuan while the ledger counts cents.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { demoPhones } from '../../accounts';
import { type AppUser, appUser } from '../../chat/people/app_user';
import { accountWith } from '../../control';
import { gamesIn } from '../../games/games';
import { noticesIn } from '../../notices/notices';
import { allOrders } from '../../orders/orders';
import { storedPicture } from '../../resources';
import type { Sandbox } from '../../server';
import { startSandbox } from '../../testing';
import { beansOf, incomeOf } from '../../wallet/books';
import { ledgerIn } from '../../wallet/ledger';
import { paymentsIn } from '../../wallet/payments/pay_orders';
import { day } from '../contracts/contract';
import { providerOf } from '../providers';
import { contractsOf } from './records';

let sandbox: Sandbox;
let buyer: AppUser;
let copies: string[];

beforeEach(async () => {
  sandbox = await startSandbox();
  buyer = appUser(sandbox, demoPhones.buyer);
  copies = [storedPicture(sandbox.world, 'contracts/applicant-copy.jpg')];
});
afterEach(() => sandbox.stop());

/**
 * Builds one intent for an application, with only the first zone of the game. An unknown game code
 * makes the test fail right here.
 */
const wish = (gameCode: string, serviceType = 'COMPANION') => {
  const { id, zones } = gamesIn(sandbox.world).find((game) => game.gameCode === gameCode)!;
  return { gameId: id, serviceType, zoneIds: [zones[0]!.id] };
};

/**
 * Returns the whole answer, so that a test can read either the data or the message of a refusal.
 */
const apply = (user: AppUser, ...intents: object[]) =>
  user.ask('POST /app/provider/onboarding/apply', { intents, agreementAccepted: true });

/**
 * Reads the id and version anew at each call, because the upload must name the current version.
 * That way it also works a second time, after a contract was rejected.
 */
async function uploadCopies(user: AppUser) {
  const { id, version } = (await user.ask('GET /app/provider/onboarding/contract')).data;
  const path = `/app/provider/onboarding/contract/${id}/applicant-copy`;
  expect(await user.ask(`PUT ${path}`, { attachmentOssIds: copies, version })).toMatchObject({ code: 200 });
}

/** Requests a renewal and uploads the provider's copies. */
async function renew(user: AppUser, contractNo: string) {
  await user.ask('POST /app/provider/contract/renewal-request', { contractNo });
  const { id, version } = (await user.ask('GET /app/provider/contract/renewal-signing')).data;
  const path = `/app/provider/contract/renewal/${id}/applicant-copy`;
  expect(await user.ask(`PUT ${path}`, { attachmentOssIds: copies, version })).toMatchObject({ code: 200 });
}

/**
 * Creates a payment order for the missing part of the deposit, without paying it. If nothing is
 * missing, the answer has `paymentRequired: false` instead.
 */
async function pay(user: AppUser, contractNo: string) {
  const path = `/app/provider/contracts/${contractNo}/deposit/pay-orders`;
  const { data } = await user.ask(`POST ${path}`, { payChannel: 'alipay', fundPassword: '135790' });
  return data;
}

/**
 * Pays an order as the payment app would. It is separate from `pay`, so that a test can create two
 * orders first or let a deadline pass in between.
 */
const arrive = ({ orderNo }: { orderNo: string }) =>
  paymentsIn(sandbox.world).pay(paymentsIn(sandbox.world).find(orderNo));

const statusOf = async (user: AppUser) => (await user.ask('GET /app/provider/onboarding/me')).data.status;

test('from application to contract: a second payment is refunded, and a refused direction stays closed', async () => {
  const { world, control } = sandbox;
  const phone = demoPhones.buyer;
  // Two games need a higher membership. At level 0 the same two wishes are refused, as the next
  // test shows.
  control.changeMember({ phone, vipLevel: 2 });
  const [star, snow] = [wish('star'), wish('snow')];
  expect((await apply(buyer, star, snow)).data).toMatchObject({ status: 'WAITING_ASSIGNMENT', version: 1 });
  // With `all`, the platform goes on until it is the applicant's turn, which here is the upload of
  // the signed copies.
  expect(control.moveApplication({ phone, all: true })).toEqual({ status: 'CONTRACT_PENDING' });
  expect((await buyer.ask('PUT /app/provider/onboarding/cancel', { version: 4 })).code).toBe(500);
  await uploadCopies(buyer);
  expect(await statusOf(buyer)).toBe('REVIEW_PENDING');
  // A rejection sends the contract back to the applicant instead of ending it, so the copies are
  // uploaded and reviewed once more.
  control.reviewContract({ phone, reject: '第二页看不清' });
  expect(await statusOf(buyer)).toBe('CONTRACT_PENDING');
  await uploadCopies(buyer);
  const refused = [{ gameId: snow.gameId, serviceType: 'COMPANION' as const, reason: '名额已满' }];
  // Without `reject` this approves the contract, except for the direction listed as refused.
  control.reviewContract({ phone, refused });

  const { contractNo } = (await buyer.ask('GET /app/provider/onboarding/contract')).data;
  const deposit = () => buyer.ask(`GET /app/provider/contracts/${contractNo}/deposit`);
  expect((await deposit()).data).toMatchObject({ canPay: true, requiredAmount: 300, paidAmount: 0 });
  // Both orders are created before either is paid, so each asks for the full 300 yuan.
  const payments = [await pay(buyer, contractNo), await pay(buyer, contractNo)];
  // The approval alone doesn't make the applicant a provider: there is no provider record until
  // the deposit arrives.
  expect((await buyer.ask('GET /app/provider/me')).msg).toContain('档案不存在');
  for (const payment of payments) arrive(payment);
  const results = await Promise.all(
    payments.map(({ orderNo }) => buyer.ask(`GET /app/provider/deposit/pay-orders/${orderNo}`)),
  );
  // The first payment fills the deposit and leaves no excess. The second finds nothing to fill, so
  // all its 30,000 cents are excess and go to the buyer's income balance, which is checked next.
  expect(results.map(({ data }) => data.excessCents)).toEqual([0, 30_000]);
  expect(ledgerIn(world).balanceOf(incomeOf(buyer.account))).toBe(30_000);
  expect(await pay(buyer, contractNo)).toMatchObject({ paymentRequired: false });

  expect(await statusOf(buyer)).toBe('PARTIALLY_APPROVED');
  const { data } = await buyer.ask('GET /app/provider/me');
  expect(data).toMatchObject({ shop: null, currentHr: { nickname: '慧姐' }, contract: { effective: true } });
  // The refused direction stays in the list with its reason instead of being left out.
  expect(data.authorizations).toMatchObject([
    { gameId: star.gameId, status: 'ACTIVE' },
    { gameId: snow.gameId, status: 'REJECTED', decisionReason: '名额已满' },
  ]);
  expect(data.packages.some(({ listed }: { listed: boolean }) => listed)).toBe(true);
  const told = noticesIn(world).rows.filter(({ account }) => account === buyer.account);
  expect(told[0]).toMatchObject({ bizType: 'APPLICATION_PARTIALLY_APPROVED', receiverRole: 'APPLICANT' });
});

test('a refused application states the reason, and a repeated request counts once', async () => {
  const { control } = sandbox;
  const refusal = async (phone: string, ...wishes: object[]) =>
    (await apply(appUser(sandbox, phone), ...wishes)).msg;
  expect(await refusal(demoPhones.newcomer, wish('star'))).toBe('请先完成实名认证');
  expect(await refusal(demoPhones.hr, wish('star'))).toBe('平台客服不能申请成为大神');
  expect(await refusal(demoPhones.provider, wish('star'))).toContain('已开通');
  // Level 0 allows a single game, which the last of these refusals depends on.
  control.changeMember({ phone: demoPhones.buyer, vipLevel: 0 });
  expect(await refusal(demoPhones.buyer, wish('cube', 'COACHING'))).toContain('暂未开放入驻');
  expect(await refusal(demoPhones.buyer, { ...wish('star'), zoneIds: [] })).toContain('接单区服');
  expect(await refusal(demoPhones.buyer, wish('star'), wish('snow'))).toContain('最多服务 1 个游戏');

  buyer = appUser(sandbox, demoPhones.buyer);
  // Sending the same `requestId` again returns the first answer. The request after that has no id,
  // so it counts as a new application and is refused because one is already open.
  const request = { intents: [wish('star')], agreementAccepted: true, requestId: '17' };
  const [first, second] = [
    await buyer.ask('POST /app/provider/onboarding/apply', request),
    await buyer.ask('POST /app/provider/onboarding/apply', request),
  ];
  expect(second.data).toEqual(first.data);
  expect((await apply(buyer, wish('star'))).msg).toBe('已有进行中的入驻申请');
});

test('an unpaid deposit cancels the application and its payment, and a late payment goes back to the payment app', async () => {
  const applicant = appUser(sandbox, '13600001115');
  expect(await statusOf(applicant)).toBe('DEPOSIT_PENDING');
  const { contractNo } = (await applicant.ask('GET /app/provider/onboarding/contract')).data;
  const payment = await pay(applicant, contractNo);
  // Three days take the clock past the payment deadline. Nobody cancels anything: the next request
  // finds the deadline missed and closes the application.
  sandbox.control.moveClock({ ms: 3 * day });
  const later = appUser(sandbox, '13600001115');
  expect(await statusOf(later)).toBe('CANCELLED');
  expect((await later.ask('GET /app/provider/onboarding/contract')).data.status).toBe('TERMINATED');
  const result = async () =>
    (await later.ask(`GET /app/provider/deposit/pay-orders/${payment.orderNo}`)).data;
  // The open payment order was closed together with the contract.
  expect(await result()).toMatchObject({ payStatus: 'closed', appliedCents: 0 });
  // The payment app may still report a payment for a closed order. The 30,000 cents then count as
  // `refundedCents` and not as `excessCents`: they go back the way they came, so both of the
  // user's balances stay at 0.
  arrive(payment);
  expect(await result()).toMatchObject({
    payStatus: 'paid',
    appliedCents: 0,
    excessCents: 0,
    refundedCents: 30_000,
  });
  for (const book of [beansOf(later.account), incomeOf(later.account)]) {
    expect(ledgerIn(sandbox.world).balanceOf(book)).toBe(0);
  }
});

test('a deposit cannot be paid for a contract whose time is over', async () => {
  const phone = '13600001114';
  const { world, control } = sandbox;
  // Shortens the contract to one day before it is approved, so that its time runs out while the
  // deposit is still unpaid. A contract in that state ends at its payment deadline and not at
  // `endTime`, so the test passes only if the deadline falls within that day too.
  contractsOf(world, accountWith(world, phone))[0]!.endTime = world.now() + day;
  control.reviewContract({ phone });
  control.moveClock({ ms: day });
  expect(await statusOf(appUser(sandbox, phone))).toBe('CANCELLED');
});

test('a renewal takes over the deposit, and without one it is refunded and the direction can be applied for again', async () => {
  const { control, world } = sandbox;
  const phone = '13600001100';
  const former = appUser(sandbox, phone);
  const archive = async () => (await former.ask('GET /app/provider/contracts')).data;
  const [old] = await archive();
  expect(old).toMatchObject({ status: 'EXPIRED', canRequestRenewal: true, depositRefundableAmount: 300 });

  await former.ask('POST /app/provider/contract/renewal-request', { contractNo: old.contractNo });
  // The request for a renewal already claims the deposit: the refundable amount of the old
  // contract drops from 300 to 0, and a second renewal can't be requested.
  expect(await archive()).toMatchObject([
    { status: 'REQUESTED', previousContractNo: old.contractNo },
    {
      renewalPending: true,
      renewalStatus: 'REQUESTED',
      canRequestRenewal: false,
      depositRefundableAmount: 0,
    },
  ]);
  const refund = `POST /app/provider/contracts/${old.contractNo}/deposit/refund`;
  expect((await former.ask(refund)).msg).toBe('保证金已转入新的合同');
  const { id, version } = (await former.ask('GET /app/provider/contract/renewal-signing')).data;
  const path = `PUT /app/provider/contract/renewal/${id}`;
  // An outdated version gives a conflict and changes nothing, so the same request with the current
  // version still succeeds.
  expect((await former.ask(`${path}/withdraw`, { version: version - 1 })).code).toBe(409);
  expect((await former.ask(`${path}/withdraw`, { version })).code).toBe(200);

  // Withdrawing the renewal released the deposit, so the refund that was refused above is now
  // accepted. The money moves only when the platform decides on it.
  expect((await former.ask(refund)).code).toBe(200);
  control.reviewRefund({ phone });
  expect(ledgerIn(world).balanceOf(incomeOf(former.account))).toBe(30_000);
  // A direction without a deposit is revoked, and that is what makes room for a new application.
  expect((await former.ask('GET /app/provider/me')).data.authorizations).toMatchObject([
    { status: 'REVOKED' },
  ]);

  // Another game replaces the main game.
  const { gameId } = wish('star');
  await apply(former, wish('star'));
  control.moveApplication({ phone, all: true });
  await uploadCopies(former);
  // A single step is enough here: it approves the uploaded copies, after which the deposit can be
  // paid.
  control.moveApplication({ phone });
  arrive(await pay(former, (await former.ask('GET /app/provider/onboarding/contract')).data.contractNo));
  expect((await former.ask('GET /app/provider/me')).data.profile.primaryGameId).toBe(gameId);
});

test('a renewal that is not paid in time ends, and the deposit can be refunded', async () => {
  const phone = '13600001101';
  const before = appUser(sandbox, phone);
  // This seeded provider already has a renewal that waits for its deposit, so nothing of the old
  // deposit can be refunded yet.
  const [renewal, old] = (await before.ask('GET /app/provider/contracts')).data;
  expect([renewal.status, old.depositRefundableAmount]).toEqual(['DEPOSIT_PENDING', 0]);
  const { payDeadline } = (await before.ask(`GET /app/provider/contracts/${renewal.contractNo}/deposit`))
    .data;
  // Moves the clock exactly to the deadline. An event counts as due from its very moment on, so no
  // extra millisecond is needed.
  sandbox.control.moveClock({ ms: Date.parse(payDeadline) - sandbox.world.now() });
  // Only 180 yuan were held, less than a full deposit of 300. They belong to the old contract
  // again once the renewal has ended.
  expect((await appUser(sandbox, phone).ask('GET /app/provider/contracts')).data).toMatchObject([
    { status: 'TERMINATED' },
    { status: 'EXPIRED', depositRefundableAmount: 180, canRequestRenewal: true },
  ]);
});

test('a renewal that waits for its deposit begins when the old contract is topped up', async () => {
  const { control, world } = sandbox;
  const phone = '13600001103';
  const [{ contractNo, endTime }] = (await appUser(sandbox, phone).ask('GET /app/provider/contracts')).data;
  // Ten days before its end the old contract is still in force, so the renewal can't begin right
  // after its approval.
  control.moveClock({ ms: endTime - world.now() - 10 * day });
  const me = appUser(sandbox, phone);
  await renew(me, contractNo);
  control.moveApplication({ phone, all: true });
  const status = async () => (await me.ask('GET /app/provider/contract/renewal-signing')).data.status;
  expect(await status()).toBe('DEPOSIT_PENDING');
  // Pays through the number of the old contract. Deposits belong to directions and not to
  // contracts, so topping up the old one also completes the renewal. It becomes APPROVED and not
  // ACTIVE, because its start still lies ahead.
  arrive(await pay(me, contractNo));
  expect(await status()).toBe('APPROVED');
});

test('a refund is paid by what is held at the decision, and not after a ban', async () => {
  const { control, world } = sandbox;
  const phone = '13600001100';
  const me = appUser(sandbox, phone);
  const [{ contractNo }] = (await me.ask('GET /app/provider/contracts')).data;
  const deposit = `/app/provider/contracts/${contractNo}/deposit`;
  // Lets the platform decide on the open refund and returns the result as the user sees it.
  const decide = async () => {
    control.reviewRefund({ phone });
    return (await me.ask(`GET ${deposit}`)).data.refund;
  };
  await me.ask(`POST ${deposit}/refund`);
  // The ban comes after the request, so this shows that the decision looks at the state of that
  // moment and not at the state when the refund was requested.
  control.banProvider({ phone, reason: '代打' });
  expect(await decide()).toMatchObject({ status: 'REJECTED', approvedAmount: 0 });

  // Lifts the mark of the ban by hand, because otherwise the second request in this test would be
  // refused.
  providerOf(world, me.account)!.violatedAt = undefined;
  await me.ask(`POST ${deposit}/refund`);
  // Deducted while the refund is open: the requested amount stays 300, but only the 200 yuan still
  // held are approved, which are 20,000 cents in the ledger.
  control.deductDeposit({ phone, yuan: 100 });
  expect(await decide()).toMatchObject({ status: 'APPROVED', requestedAmount: 300, approvedAmount: 200 });
  expect(ledgerIn(world).balanceOf(incomeOf(me.account))).toBe(20_000);
});

// An empty reason means that the refund is possible. Orders that wait for acceptance or for a
// review don't block it, but orders in progress or in dispute do.
test.each([
  ['WAITING_ACCEPT', ''],
  ['SUBMITTED', '还有进行中的订单或纠纷'],
  ['REVIEW', ''],
  ['DISPUTE', '还有进行中的订单或纠纷'],
] as const)('with an order in %s, the refund is blocked by "%s"', async (status, reason) => {
  sandbox.control.endContracts({ phone: demoPhones.provider });
  const me = appUser(sandbox, demoPhones.provider);
  // Gives all orders of the provider the same status, since a single seeded order in progress
  // would block the refund in each of the cases.
  for (const order of allOrders(sandbox.world)) {
    if (order.provider === me.account) Object.assign(order, { status, endsAt: undefined });
  }
  const [{ contractNo }] = (await me.ask('GET /app/provider/contracts')).data;
  expect((await me.ask(`GET /app/provider/contracts/${contractNo}/deposit`)).data).toMatchObject({
    canApplyRefund: !reason,
    refundBlockReason: reason,
  });
});

test('a contract cannot be renewed once its direction has a new one', async () => {
  const { control } = sandbox;
  const phone = '13600001100';
  const me = appUser(sandbox, phone);
  const archive = async () => (await me.ask('GET /app/provider/contracts')).data;
  const [{ scopes }] = await archive();
  // Takes the whole deposit, so that the same direction can be applied for again without a refund
  // first.
  control.deductDeposit({ phone, yuan: 300 });
  const { gameId, serviceType } = scopes[0];
  const { zones } = gamesIn(sandbox.world).find(({ id }) => id === gameId)!;
  await apply(me, { gameId, serviceType, zoneIds: zones.slice(0, 1).map(({ id }) => id) });
  control.moveApplication({ phone, all: true });
  await uploadCopies(me);
  control.moveApplication({ phone });
  // The first contract in the list is the new one. Its payment makes it active, and from then on
  // the old contract can't be renewed, although it has expired.
  arrive(await pay(me, (await archive())[0].contractNo));
  expect(await archive()).toMatchObject([{ status: 'ACTIVE' }, { canRequestRenewal: false }]);
});

test('a direction left out of a renewal disappears from the public card, and its deposit can be refunded', async () => {
  const { control, world } = sandbox;
  const phone = '13900000014';
  let me = appUser(sandbox, phone);
  const archive = async () => (await me.ask('GET /app/provider/contracts')).data;
  // Puts the main game in front of the displayed games. The main game is also displayed, so it
  // occurs twice: with two directions the result has three entries.
  const games = async () => {
    const { data } = await buyer.ask(`GET /app/providers/${me.account.username}`);
    return [data.primaryGameId, ...data.displayGameIds];
  };
  const [{ contractNo, endTime, scopes }] = await archive();
  const [left, kept] = scopes.map(({ gameId }: { gameId: string }) => gameId);
  expect(await games()).toEqual([left, left, kept]);
  control.moveClock({ ms: endTime - world.now() - 10 * day });
  me = appUser(sandbox, phone);
  await renew(me, contractNo);
  // Takes only one step, because `reviewContract` needs a contract that is still in review.
  control.moveApplication({ phone });
  control.reviewContract({ phone, refused: [{ ...scopes[0], reason: '名额已满' }] });
  // The approval is announced with a future date, and the old contract stays the current one until
  // then. It no longer counts as expiring, because its successor is settled.
  const news = noticesIn(world).rows.find(({ account }) => account === me.account);
  expect(news).toMatchObject({ title: '续约审核已通过', content: expect.stringMatching(/将于 .* 生效/) });
  const { contract } = (await me.ask('GET /app/provider/me')).data;
  expect(contract).toMatchObject({ contractNo, expiring: false, renewalPending: false });

  // The clock stood ten days before the end, so eleven days take it past the end of the old
  // contract and into the renewal.
  control.moveClock({ ms: 11 * day });
  me = appUser(sandbox, phone);
  buyer = appUser(sandbox, demoPhones.buyer);
  // The main game was the one left out, so the remaining game takes its place and fills both
  // positions.
  expect(await games()).toEqual([kept, kept]);
  // The deposit of the kept direction went along with the renewal. Only the 300 yuan of the other
  // direction stay with the old contract and can be refunded.
  expect(await archive()).toMatchObject([{ status: 'ACTIVE' }, { depositRefundableAmount: 300 }]);
  await me.ask(`POST /app/provider/contracts/${contractNo}/deposit/refund`);
  control.reviewRefund({ phone });
  expect(await archive()).toMatchObject([{ depositPaidAmount: 300 }, { depositPaidAmount: 300 }]);
});

test('a provider who was let go cannot renew an earlier contract', async () => {
  const { control } = sandbox;
  const phone = demoPhones.provider;
  // The reason makes this a termination. Without one the contracts would merely expire, and an
  // expired contract can be renewed.
  control.endContracts({ phone, reason: '多次爽约' });
  const contracts = (await appUser(sandbox, phone).ask('GET /app/provider/contracts')).data;
  expect(contracts.map(({ canRequestRenewal }: { canRequestRenewal: boolean }) => canRequestRenewal)).toEqual(
    [false, false, false],
  );
});

test('a lower membership starts a grace period, and a higher one restores all directions', async () => {
  const { control, world } = sandbox;
  const phone = demoPhones.provider;
  // Sends a request before reading, because memberships and timed events are only followed up when
  // something asks for them.
  const statuses = async () => {
    const me = appUser(sandbox, phone);
    await me.ask('GET /app/provider/identity');
    return providerOf(world, me.account)!.authorizations.map(({ status }) => status);
  };
  const before = await statuses();
  control.changeMember({ phone, vipLevel: 0 });
  // Nothing is suspended yet: the lower level first opens a period in which the provider chooses
  // what to keep.
  expect(await statuses()).toEqual(before);
  const me = appUser(sandbox, phone);
  const { grace } = (await me.ask('GET /app/member/provider-entitlement')).data;
  expect(grace).toMatchObject({ targetMaxGames: 1, targetMaxServicesPerGame: 1 });
  // New directions can't be added during the grace period, even though the application is
  // otherwise complete.
  expect((await apply(me, wish('tide'))).msg).toContain('额度调整宽限中');
  // Keeps the last direction in the list, so the expected result below has the suspended ones in
  // front of it.
  const { gameId, serviceType } = providerOf(world, me.account)!.authorizations.at(-1)!;
  const path = `PUT /app/member/provider-entitlement/grace/${grace.id}/retain`;
  expect((await me.ask(path, { version: grace.version, scopes: [{ gameId, serviceType }] })).code).toBe(200);

  control.moveClock({ ms: 8 * day });
  // The array is one shorter than `before` and filled with SUSPENDED, and the kept direction
  // follows. Three directions give SUSPENDED, SUSPENDED, ACTIVE.
  expect(await statuses()).toEqual([...before.slice(1).fill('SUSPENDED'), 'ACTIVE']);
  control.changeMember({ phone, vipLevel: 4 });
  expect(await statuses()).toEqual(before);
});

test('a direction is suspended until its deposit is complete, and permanently after a violation', async () => {
  const { control, world } = sandbox;
  const phone = demoPhones.secondProvider;
  const me = appUser(sandbox, phone);
  const statuses = () => providerOf(world, me.account)!.authorizations.map(({ status }) => status);
  // Names no direction, so the first one is charged. It held 300 yuan, and 350 less leaves a debt
  // of 50. Completing the deposit then takes 350: the debt of 50 and the full 300.
  control.deductDeposit({ phone, yuan: 350, reason: '多次迟到' });
  expect(statuses()).toEqual(['SUSPENDED', 'ACTIVE']);
  const [{ contractNo }] = (await me.ask('GET /app/provider/contracts')).data;
  const { data } = await me.ask(`GET /app/provider/contracts/${contractNo}/deposit`);
  expect(data.scopes[0]).toMatchObject({ heldAmount: -50, gapAmount: 350 });
  arrive(await pay(me, contractNo));
  expect(statuses()).toEqual(['ACTIVE', 'ACTIVE']);

  // Both deposits are complete at this point, so the suspension comes from the violation alone,
  // and no payment could lift it.
  control.banProvider({ phone, reason: '代打' });
  expect(statuses()).toEqual(['SUSPENDED', 'SUSPENDED']);
  const refund = await me.ask(`POST /app/provider/contracts/${contractNo}/deposit/refund`);
  expect(refund.msg).toContain('30 天');
});
