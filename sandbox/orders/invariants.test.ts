import { expect, test } from 'vitest';
import { demoPhones } from '../accounts';
import { appUser } from '../chat/people/app_user';
import { noticesIn } from '../notices/notices';
import { packagesOf, providerOf } from '../providers/providers';
import { storedPicture } from '../resources';
import { seededRandom, startSandbox } from '../testing';
import { beansOf, escrowOf, incomeOf } from '../wallet/books';
import { ledgerIn } from '../wallet/ledger';
import type { World } from '../world';
import { hour, type Order, type OrderStatus, ownerPercent } from './order';
import { allOrders, roleIn } from './orders';

/** The parts of the orders that a call can change, as text. */
function stateOf(orders: Order[]): string {
  const plain = (name: string, value: unknown) => {
    if (name === 'offer') return undefined;
    if (value instanceof Map) return [...value].map(([account, cents]) => [account.id, cents]);
    if (value && typeof value === 'object' && 'imUserId' in value) return value.imUserId;
    return value && typeof value === 'object' && 'groupId' in value ? value.groupId : value;
  };
  return JSON.stringify(orders, plain);
}

/** An order holds its price until it is paid out or refunded, and never pays out more. */
function checkBooks(world: World, order: Order) {
  const { orderNo, status, offer, settled, refundedCents } = order;
  const isOver = settled !== undefined || refundedCents > 0;
  const held = order.paidAt && !isOver ? offer.cents : order.outsideRefundCents;
  expect([orderNo, status, ledgerIn(world).balanceOf(escrowOf(order.id))]).toEqual([orderNo, status, held]);
  const incomes = [...(settled?.incomes.values() ?? [])].reduce((sum, cents) => sum + cents, 0);
  expect(Math.max(incomes, refundedCents)).toBeLessThanOrEqual(offer.cents);
  expect(ownerPercent(order)).toBeGreaterThanOrEqual(1);
}

const share = 'order-splits/X/slots/1';
const [accept, reject] = [`${share}/accept`, `${share}/reject`];
/** The usual calls in each status. Codes in capitals are order actions. */
const usualCalls: Partial<Record<OrderStatus, string[]>> = {
  PENDING_PAYMENT: ['pay', 'pay', 'CANCEL'],
  PENDING_DISPATCH: ['publish', 'freeze', 'CANCEL'],
  HALL_OPEN: ['grab', 'grab', 'CANCEL'],
  WAITING_ACCEPT: ['ACCEPT', 'ACCEPT', 'REJECT'],
  ACCEPTED: [
    'START',
    'proofs',
    'order-splits/X',
    `${share}/share`,
    accept,
    accept,
    reject,
    `${share}/reclaim`,
  ],
  IN_SERVICE: ['proofs', 'proofs', 'proofs', 'SUBMIT', 'SUBMIT', 'order-splits/X', accept, 'disputes'],
  SUBMITTED: ['CONFIRM', 'CONFIRM', 'disputes', 'freeze'],
  REVIEW: ['REVIEW', 'disputes', 'unfreeze'],
  COMPLETED: ['disputes'],
  CANCELLED: ['external-refund'],
};

function pathOf(call: string, id: string): string {
  if (call.includes('/')) return `/app/${call.replace('X', id)}`;
  const desk = ['publish', 'freeze', 'unfreeze', 'external-refund'].includes(call);
  const name = call === call.toUpperCase() ? 'actions' : call;
  return `/app/${desk ? 'staff/order/orders' : 'service-orders'}/${id}/${name}`;
}

test('after random actions no money is lost, failed calls change nothing, and frozen orders are paused', async () => {
  const sandbox = await startSandbox();
  const { world, control } = sandbox;
  const roll = seededRandom(7);
  const pick = <T>(choices: readonly T[]): T => choices[roll(choices.length)]!;
  const signIn = () =>
    Object.values(demoPhones)
      .slice(0, 4)
      .map((phone) => appUser(sandbox, phone));
  let users = signIn();
  control.changeProvider({ phone: demoPhones.provider, vipLevel: 5 });
  const soldPackages = packagesOf(world, providerOf(world, users[1]!.account)!).filter(
    ({ listed }) => listed,
  );
  const ossIds = [storedPicture(world, 'pictures/rank-card.webp')];
  const everything = Object.values(usualCalls).flat();
  const seen = new Set<string>();

  for (let step = 0; step < 450; step++) {
    if (step % 60 === 59) {
      const frozen = allOrders(world).filter((order) => order.frozen);
      const before = stateOf(frozen);
      control.moveClock({ ms: roll(30) * hour });
      users = signIn();
      await users[0]!.ask('GET /app/games');
      expect(stateOf(frozen)).toBe(before);
    }
    if (step % 7 === 0) {
      const { authorization, id, zoneIds } = pick(soldPackages);
      const wish = { authorizationId: authorization.id, packageTemplateId: id, zoneId: zoneIds[0] };
      await users[0]!.ask('POST /app/service-orders', wish);
    }
    const order = pick(
      allOrders(world)
        .filter((one) => one.outsideRefundCents || !['CANCELLED', 'REFUNDED'].includes(one.status))
        .slice(-25),
    );
    if (order.status === 'DISPUTE' && roll(3) === 0) {
      const status = pick(['REJECTED', 'RESOLVED'] as const);
      const left = order.offer.cents - order.refundedCents;
      control.decideDispute({ order: order.id, status, refund: Math.floor((left * roll(3)) / 2) / 100 });
    }
    const call = roll(5) ? pick(usualCalls[order.status] ?? everything) : pick(everything);
    const before = [stateOf(allOrders(world)), noticesIn(world).rows.length];
    const involved = users.filter(({ account }) => roleIn(world, order, account));
    const user = pick(roll(6) && involved.length ? involved : users);
    const { code } = await user.ask(`POST ${pathOf(call, order.id)}`, {
      action: call,
      version: order.version,
      fundPassword: '135790',
      proofKind: pick(order.offer.serviceType === 'COMPANION' ? ['START', 'END'] : ['LOGIN', 'FINISH']),
      ossIds,
      reason: '试一试',
      rating: 5,
      percents: [pick([10, 30, 60])],
      inviteePublicUserId: pick(users).id,
    });
    if (code === 200) seen.add(call);
    else expect([stateOf(allOrders(world)), noticesIn(world).rows.length], call).toEqual(before);
    for (const one of step % 60 ? [order] : allOrders(world)) checkBooks(world, one);
    expect(ledgerIn(world).total()).toBe(0);
  }

  for (const book of users.flatMap(({ account }) => [beansOf(account), incomeOf(account)])) {
    let balance = 0;
    for (const { before, after } of ledgerIn(world).entriesOf(book)) {
      expect(before).toBe(balance);
      expect(after).toBeGreaterThanOrEqual(0);
      balance = after;
    }
  }
  expect([...seen]).toEqual(
    expect.arrayContaining(['pay', 'grab', 'ACCEPT', 'START', 'proofs', 'CONFIRM', 'disputes', 'freeze']),
  );
  await sandbox.stop();
}, 120_000);
