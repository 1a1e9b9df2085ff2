/*
 * Runs the splitting of one seeded order through the app's own calls, from invitation to payout.
 * Each test gets a fresh sandbox in which the order is accepted and its 40 % share is still
 * waiting for an answer. Deadlines are reached by moving the sandbox clock, and after jumps of a
 * day or more the tests sign in again before they go on.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { demoPhones } from '../../accounts';
import { type AppUser, appUser } from '../../chat/people/app_user';
import { storedPicture } from '../../resources';
import { seedId } from '../../seed_ids';
import type { Sandbox } from '../../server';
import { startSandbox } from '../../testing';
import { deskView } from '../desk/view';
import { hour } from '../order';
import { ordersIn } from '../orders';
import { openDispute } from '../steps/disputes';

let sandbox: Sandbox;
let owner: AppUser;
let member: AppUser;
/** 阿野 has taken the order and invited 南枝 to a share of 40 %. */
const id = seedId('order', 1);
// `signIn` needs the running sandbox, so it comes second.
beforeEach(async () => {
  sandbox = await startSandbox();
  signIn();
});
afterEach(() => sandbox.stop());

function signIn() {
  owner = appUser(sandbox, demoPhones.secondProvider);
  member = appUser(sandbox, demoPhones.provider);
}

/**
 * Looks the order up anew each time, so that the helpers below send its latest version.
 */
const record = () => ordersIn(sandbox.world).get(id)!;
/**
 * Sends the current version unless `more` overrides it, so refusals in these tests come from the
 * rules and not from stale data.
 */
const splitCall = (user: AppUser, call: string, more = {}) =>
  user.ask(`POST /app/order-splits/${id}${call}`, { version: record().version, ...more });
const viewOf = async (user: AppUser) => (await user.ask(`GET /app/service-orders/${id}`)).data;
const act = (action: string) =>
  owner.ask(`POST /app/service-orders/${id}/actions`, { action, version: record().version });
const prove = (user: AppUser, proofKind: string) => {
  const ossIds = [storedPicture(sandbox.world, 'pictures/rank-card.webp')];
  return user.ask(`POST /app/service-orders/${id}/proofs`, { proofKind, ossIds, version: record().version });
};

test('all providers of a shared order must accept and upload proofs, and are paid their shares', async () => {
  // The invitation is still open, so the owner cannot start yet.
  expect((await act('START')).msg).toContain('全部接受后');
  // The owner holds 60 % next to the share of 40, and giving away all 60 would leave nothing.
  expect((await splitCall(owner, '', { percents: [60] })).msg).toContain('至少留 1%');
  await splitCall(member, '/slots/1/accept');
  // The providers earn 88 yuan on this order of 110, and 40 % of that is 35.2. The share is still
  // adjustable although accepted, because the service has not started.
  expect((await viewOf(member)).split).toMatchObject({
    viewerRole: 'MEMBER',
    viewerSlotStatus: 'ACCEPTED',
    ownerPercent: 60,
    allAccepted: true,
    slots: [{ amount: 35.2, adjustable: true }],
  });

  await act('START');
  // Once the service runs, the accepted share binds both sides: the owner cannot cancel and the
  // member cannot leave.
  expect((await splitCall(owner, '/cancel')).msg).toContain('不能取消');
  expect((await splitCall(member, '/slots/1/reject')).msg).toContain('不能再退出');
  for (const kind of ['LOGIN', 'FINISH']) await prove(owner, kind);
  // The owner's proofs alone are not enough while those of the member are missing.
  expect((await act('SUBMIT')).msg).toContain('凭证');
  for (const kind of ['LOGIN', 'FINISH']) await prove(member, kind);
  expect((await act('SUBMIT')).data.status).toBe('SUBMITTED');

  sandbox.control.moveClock({ ms: 73 * hour });
  signIn();
  // Both payouts together make up the 88 yuan: 60 % is 52.8 and 40 % is 35.2.
  expect([(await viewOf(owner)).settledAmount, (await viewOf(member)).settledAmount]).toEqual([52.8, 35.2]);
  openDispute(sandbox.world, record().buyer!, record(), '少打了一局', []);
  // The order is already settled, so the verdict does not settle it again and the 88 yuan stay as
  // they were.
  sandbox.control.decideDispute({ order: id, status: 'RESOLVED', refund: 10 });
  expect(deskView(sandbox.world, record()).dispute).toMatchObject({ providerSettlementAmount: 88 });
});

test('an invitation ends when it expires, is declined or is replaced, and its card shows that', async () => {
  const card = { orderId: id, slotNo: 1, invitee: '南枝' };
  // Without a time, the card is compared by invitee alone.
  const stateOn = async (invitedAt?: number) =>
    (await member.ask('POST /app/order-splits/card-states', { cards: [{ ...card, invitedAt }] })).data[0]
      .state;
  expect(await stateOn()).toBe('PENDING');
  await splitCall(member, '/slots/1/reject');
  // Declining clears the invitee, so the old card no longer matches the share.
  expect([await stateOn(), record().shares[0]!.status]).toEqual(['INVALID', 'OPEN']);

  const invite = (invitee: AppUser) =>
    splitCall(owner, '/slots/1/share', { inviteePublicUserId: invitee.id });
  expect((await invite(appUser(sandbox, demoPhones.newcomer))).msg).toContain('不是大神');
  expect((await invite(member)).data).toMatchObject({ cardSent: true, invitee: { nickname: '南枝' } });
  expect(await stateOn(record().shares[0]!.invitedAt)).toBe('PENDING');
  // The invitee matches but the time does not, as on a card from an earlier invitation.
  expect(await stateOn(1)).toBe('INVALID');

  // Passes the time limit for accepting.
  sandbox.control.moveClock({ ms: 25 * hour });
  signIn();
  // The former invitee no longer gets to see the order.
  expect((await viewOf(member)) ?? 'none').toBe('none');
  expect((await viewOf(owner)).split.slots[0]).toMatchObject({ status: 'OPEN', member: null });
});

test('no one is notified of expired invitations after the order has ended', async () => {
  await owner.ask(`POST /app/service-orders/${id}/disputes`, { reason: '老板没来' });
  // No refund is given, so the order ends as COMPLETED while the invitation is still unanswered.
  sandbox.control.decideDispute({ order: id, status: 'RESOLVED' });
  const { version } = record();
  sandbox.control.moveClock({ ms: 100 * hour });
  signIn();
  await owner.ask('GET /app/games');
  // Ending an invitation raises the version, so an unchanged one shows that it did not happen.
  expect([record().version, record().status]).toEqual([version, 'COMPLETED']);
});

test('a member who never starts can lose the share', async () => {
  await splitCall(member, '/slots/1/accept');
  await act('START');
  const reclaim = () => splitCall(owner, '/slots/1/reclaim-stalled');
  expect((await reclaim()).msg).toContain('还没超时');
  // Reaches the deadline for the start proof, which began when the service started.
  sandbox.control.moveClock({ ms: hour });
  // The 40 % go back to the owner, and the share is removed instead of reopened.
  expect((await reclaim()).data).toMatchObject({ ownerPercent: 100, slots: [] });
  const { rows } = await member.ask('GET /app/notice/page', { domain: 'ORDER' });
  expect(rows[0]).toMatchObject({ title: '分份已收回', targetType: 'PROVIDER_ORDER_LIST' });
});
