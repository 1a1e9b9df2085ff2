/*
 * Plays random actions of five users and the platform in one sandbox, and checks the careers after
 * each step. An action that fails must leave the serialised state unchanged, and whether it fails
 * or not, statuses, deposits and the ledger must still agree. At the end the users give up, time
 * passes, and no contract or deposit may stay stuck. The seed fixes the order of actions, so a
 * failing run can be repeated.
 */
import { expect, test } from 'vitest';
import { accountsIn, demoPhones } from '../../accounts';
import { type AppUser, appUser } from '../../chat/people/app_user';
import { gamesIn } from '../../games/games';
import { noticesIn } from '../../notices/notices';
import { storedPicture } from '../../resources';
import type { Sandbox } from '../../server';
import { seededRandom, startSandbox } from '../../testing';
import { depositOf } from '../../wallet/books';
import { ledgerIn } from '../../wallet/ledger';
import { paymentsIn } from '../../wallet/payments/pay_orders';
import type { World } from '../../world';
import { type Contract, day, isOver } from '../contracts/contract';
import { contractHeld } from '../contracts/deposits';
import { refundBlock } from '../contracts/refunds';
import { type Application, isFinished } from '../onboarding/application';
import { packagesOf, providersIn } from '../providers';
import { applicationsOf, careersIn, contractsOf } from './records';

/** Serialises everything that a request could change. */
function stateOf(world: World): string {
  const { applications, contracts, deposits, payments, refunds } = careersIn(world);
  const quotas = providersIn(world).map(({ quota }) => quota);
  // These properties link to other records. They are written as ids, so that the comparison covers
  // careers and not everything an account holds.
  const ids = ['account', 'applicant', 'adviser', 'application', 'previous', 'contract', 'order'];
  const plain = (name: string, value: unknown) =>
    ids.includes(name) ? (value as { id?: string })?.id : value;
  // For notices and payments the number is enough to notice that a failed request has added one.
  const counts = [noticesIn(world).rows.length, payments.length];
  // The deposits are a Map, which JSON would write as an empty object, so they are spread into an
  // array of entries first.
  return JSON.stringify([applications, contracts, [...deposits], refunds, quotas, counts], plain);
}

/** The possible statuses of the first contract for each status of the application. */
const contractStatuses: Partial<Record<Application['status'], Contract['status'][]>> = {
  CONTRACT_PENDING: ['DRAFT', 'REJECTED'],
  REVIEW_PENDING: ['PENDING_REVIEW'],
  DEPOSIT_PENDING: ['DEPOSIT_PENDING'],
  APPROVED: ['ACTIVE', 'EXPIRED', 'TERMINATED'],
  PARTIALLY_APPROVED: ['ACTIVE', 'EXPIRED', 'TERMINATED'],
  REJECTED: ['TERMINATED'],
  CANCELLED: ['TERMINATED'],
};

const sumOf = (amounts: number[]) => amounts.reduce((total, cents) => total + cents, 0);

/** The total of all deposit payments. */
const paidIn = (world: World) =>
  sumOf([...careersIn(world).deposits.values()].flat().map(({ cents }) => Math.max(cents, 0)));

function checkCareers(world: World, paidBefore: number) {
  const { applications, contracts, deposits, payments } = careersIn(world);
  // A user may have one open application at most. A second one would make the set smaller than the
  // list.
  const open = applications.filter((one) => !isFinished(one)).map(({ applicant }) => applicant.id);
  expect(new Set(open).size).toBe(open.length);
  for (const { application, status, kind } of contracts) {
    // A renewal has a course of its own, so only first contracts are compared. An application
    // status without an entry in the table fails as well, because no contract may exist at that
    // stage.
    if (kind === 'INITIAL') expect(contractStatuses[application.status]).toContain(status);
  }
  for (const [key, entries] of deposits) {
    // The entries of each deposit must add up to its balance in the ledger. The key is compared
    // along with the amount only so that a failure shows which deposit is wrong.
    const held = sumOf(entries.map(({ cents }) => cents));
    expect([key, ledgerIn(world).balanceOf(depositOf(key))]).toEqual([key, held]);
  }
  const paid = payments.filter(({ order }) => order.payStatus === 'paid');
  // No money may vanish or appear: what was added to deposits since the start, plus what was
  // returned, equals the paid orders. If two orders of 30,000 cents are paid for one deposit of
  // 30,000, then 30,000 were added, 30,000 are excess, and the orders come to 60,000.
  const returned = sumOf(paid.map(({ excessCents, refundedCents }) => excessCents + refundedCents));
  expect(paidIn(world) - paidBefore + returned).toBe(sumOf(paid.map(({ order }) => order.cents)));
  // Every booking takes from one balance what it gives to another, so all balances together are 0.
  expect(ledgerIn(world).total()).toBe(0);
  // A ban ends all contracts, including renewals that haven't begun.
  const banned = providersIn(world).filter(({ violatedAt }) => violatedAt !== undefined);
  const kept = banned.flatMap(({ account }) =>
    contractsOf(world, account).filter((one) => !isOver(world, one)),
  );
  expect(kept.map(({ contractNo, status }) => [contractNo, status])).toEqual([]);
  // Only the first provider and the ones that this test uses.
  for (const provider of [providersIn(world)[0]!, ...providersIn(world).slice(45)]) {
    const directions = provider.authorizations.map((one) => `${one.gameId} ${one.serviceType}`);
    expect(new Set(directions).size).toBe(directions.length);
    // Checks both directions at once: a package that meets all conditions must be listed, and one
    // that misses any of them must not.
    const wronglyListed = packagesOf(world, provider).filter(
      ({ listed, closed, vipLocked, authorization }) =>
        listed !== (authorization.status === 'ACTIVE' && provider.vipLevel > 0 && !closed && !vipLocked),
    );
    expect(wronglyListed).toEqual([]);
  }
}

/** The user withdraws what they can and pays only their debts, and the platform answers. */
async function giveUp({ world, control }: Sandbox, { account, ask }: AppUser) {
  const { phone } = account;
  // The controls throw when there is nothing to decide, such as no open application. That is
  // normal here, so errors are ignored.
  const attempt = (decide: () => void) => {
    try {
      decide();
    } catch {}
  };
  attempt(() => control.rejectApplication({ phone, reason: '不再回复' }));
  attempt(() => control.reviewContract({ phone, reject: '不再回复' }));
  const renewal = (await ask('GET /app/provider/contract/renewal-signing')).data;
  if (renewal) {
    await ask(`PUT /app/provider/contract/renewal/${renewal.id}/withdraw`, { version: renewal.version });
  }
  // Handles only contracts that are over, so that nobody pays for a new start. A payment order
  // exists only if something is still owed, and the debt has to be settled before the refund is
  // requested.
  for (const { contractNo } of contractsOf(world, account).filter((contract) => isOver(world, contract))) {
    const path = `POST /app/provider/contracts/${contractNo}/deposit`;
    const { data } = await ask(`${path}/pay-orders`, { payChannel: 'alipay', fundPassword: '135790' });
    if (data?.orderNo) paymentsIn(world).pay(paymentsIn(world).find(data.orderNo));
    await ask(`${path}/refund`);
    attempt(() => control.reviewRefund({ phone }));
  }
}

const title = 'applications, contracts and deposits stay consistent, and end when nobody goes on (seed %i)';
test.each([12, 14])(title, { timeout: 120_000 }, async (seed) => {
  const sandbox = await startSandbox();
  const { world, control } = sandbox;
  // `roll(n)` gives a whole number from 0 to below n. Used as a condition it is false only for 0,
  // so `roll(4) || act()` acts on one of four results and keeps drastic events rare.
  const roll = seededRandom(seed);
  const pick = <T>(choices: readonly T[]): T => choices[roll(choices.length)]!;
  const phones = [demoPhones.provider, demoPhones.buyer, '13600001110', '13600001100', '13600001101'];
  for (const phone of phones) control.changeMember({ phone, vipLevel: 4 });
  const signIn = () => phones.map((phone) => appUser(sandbox, phone));
  let users = signIn();
  const copies = [storedPicture(world, 'contracts/applicant-copy.jpg')];
  await users[0]!.ask('GET /app/provider/contracts');
  // The seeded deposits were there before the first payment of this test, so later sums are
  // compared against this amount.
  const paidBefore = paidIn(world);
  const seen = new Set<string>();

  const wish = () => {
    const game = pick(gamesIn(world));
    const zoneIds = game.zones.slice(0, 1).map(({ id }) => id);
    return { gameId: game.id, serviceType: pick(['COMPANION', 'COACHING']), zoneIds };
  };
  /** Requests by users, with the ids and versions that they see. */
  const calls: Record<string, (user: AppUser) => Promise<{ code: number }>> = {
    apply: ({ ask }) =>
      ask('POST /app/provider/onboarding/apply', { intents: [wish(), wish()], agreementAccepted: true }),
    async cancel({ ask }) {
      const { version } = (await ask('GET /app/provider/onboarding/me')).data ?? {};
      // Sometimes sends the version before the current one, which must be refused without a trace.
      return ask('PUT /app/provider/onboarding/cancel', { version: version - roll(2), reason: '算了' });
    },
    async copies({ ask }) {
      const { id, version } = (await ask('GET /app/provider/onboarding/contract')).data ?? {};
      const path = `/app/provider/onboarding/contract/${id}/applicant-copy`;
      return ask(`PUT ${path}`, { attachmentOssIds: copies, version });
    },
    async renewalCopies({ ask }) {
      const { id, version } = (await ask('GET /app/provider/contract/renewal-signing')).data ?? {};
      // Withdraws on one of five results and uploads the copies otherwise.
      const path = `/app/provider/contract/renewal/${id}/${roll(5) ? 'applicant-copy' : 'withdraw'}`;
      return ask(`PUT ${path}`, { attachmentOssIds: copies, version });
    },
    async renew({ ask }) {
      const { contractNo } =
        pick<{ contractNo: string }>((await ask('GET /app/provider/contracts')).data) ?? {};
      return ask('POST /app/provider/contract/renewal-request', { contractNo });
    },
    async pay({ ask }) {
      const contracts = (await ask('GET /app/provider/contracts')).data as { contractNo: string }[];
      // Prefers the newest contract, where a payment is usually expected. Otherwise it takes any
      // contract, or an empty number that belongs to none.
      const { contractNo } = roll(3)
        ? (contracts[0] ?? { contractNo: '' })
        : pick([...contracts, { contractNo: '' }]);
      const path = `/app/provider/contracts/${contractNo}/deposit`;
      const answer = await ask(`POST ${path}/pay-orders`, { payChannel: 'alipay', fundPassword: '135790' });
      // The payment may arrive late, or twice.
      const { orderNo } = answer.data ?? {};
      // On two of three results of the first roll there is no delay. Otherwise it is a whole
      // number of days from 0 to 4, which can exceed a payment deadline.
      if (orderNo) paymentsIn(world).pay(paymentsIn(world).find(orderNo), roll(3) ? 0 : day * roll(5));
      return answer;
    },
    async refund({ ask }) {
      const contracts = (await ask('GET /app/provider/contracts')).data as Record<string, string>[];
      const ended = contracts.find(({ depositRefundableAmount }) => Number(depositRefundableAmount) > 0);
      // If nothing is refundable, the path contains no real contract number, and the request has
      // to fail without changing anything.
      return ask(`POST /app/provider/contracts/${ended?.contractNo}/deposit/refund`);
    },
  };
  /** Actions of the platform and HR, and timed events. */
  const events: Record<string, (phone: string) => unknown> = {
    move: (phone) => control.moveApplication({ phone }),
    rejectContract: (phone) => control.reviewContract({ phone, reject: '看不清' }),
    rejectApplication: (phone) => roll(4) || control.rejectApplication({ phone, reason: '名额已满' }),
    deduct: (phone) => roll(3) || control.deductDeposit({ phone, yuan: 100 + roll(400) }),
    end: (phone) => roll(4) || control.endContracts({ phone, reason: roll(2) ? '违反约定' : undefined }),
    ban: (phone) => roll(5) || control.banProvider({ phone, reason: '代打' }),
    decideRefund: (phone) => control.reviewRefund({ phone, reject: roll(2) ? '还有纠纷' : undefined }),
    level: (phone) => control.changeMember({ phone, vipLevel: pick([0, 1, 4, 7]) }),
    // Approves the newest contract but turns down its first direction. If there is no contract or
    // it isn't in review, this throws, which the loop treats like any other failed action.
    review(phone) {
      const account = accountsIn(world).withPhone(phone)!;
      const contract = careersIn(world).contracts.findLast((one) => one.account === account);
      control.reviewContract({ phone, refused: [{ ...contract!.directions[0]!, reason: '名额已满' }] });
    },
  };

  for (let step = 0; step < 300; step++) {
    // Happens at steps 49, 99 and so on, six times in all. A jump covers 0 to 59 days, so it may
    // pass several deadlines at once.
    if (step % 50 === 49) {
      control.moveClock({ ms: roll(60) * day });
      users = signIn();
    }
    const user = pick(users);
    if (roll(2)) {
      // Reviews work only in this status, which random choices would seldom meet, so such a
      // contract makes them more likely.
      const isInReview = contractsOf(world, user.account).at(-1)?.status === 'PENDING_REVIEW';
      const usual = isInReview ? ['move', 'rejectContract', 'review'] : ['move'];
      const name = pick(roll(2) ? usual : Object.keys(events));
      const before = stateOf(world);
      try {
        // Only events that don't throw are noted as seen. After a throw the state must be the same
        // as before, so a control may not stop halfway.
        events[name]!(user.account.phone);
        seen.add(name);
      } catch {
        expect(stateOf(world), name).toBe(before);
      }
    } else {
      // Runs due events first, so that they don't count as changes by the request.
      await user.ask('GET /app/provider/identity');
      const { status } = applicationsOf(world, user.account).at(-1) ?? {};
      // Names the request that brings an application forward at this point. It is preferred about
      // half the time, since purely random requests would rarely get as far as an active contract.
      const due = { CONTRACT_PENDING: 'copies', DEPOSIT_PENDING: 'pay' }[status as string];
      const name = due && roll(2) ? due : pick(Object.keys(calls));
      const before = stateOf(world);
      const { code } = await calls[name]!(user);
      if (code === 200) seen.add(name);
      else expect(stateOf(world), name).toBe(before);
    }
    // Runs whatever became due through this step, so that the checks see settled statuses.
    await user.ask('GET /app/provider/identity');
    checkCareers(world, paidBefore);
  }
  // Makes sure that the run really reached the main actions. If all of them were refused, the
  // checks above would pass without having tested much.
  expect([...seen]).toEqual(
    expect.arrayContaining(['apply', 'cancel', 'copies', 'pay', 'renew', 'end', 'review']),
  );

  // In the end all users give up, and nothing may stay open or locked.
  for (let year = 0; year < 3; year++) {
    control.moveClock({ ms: 366 * day });
    users = signIn();
    for (const user of users) await giveUp(sandbox, user);
  }
  const open = users.flatMap(({ account }) =>
    contractsOf(world, account).filter((one) => !isOver(world, one)),
  );
  // Compares the details with an empty list instead of a count with 0, so that a failure names the
  // contracts that stayed open.
  expect(open.map(({ contractNo, kind, status }) => [contractNo, kind, status])).toEqual([]);
  // The first provider has orders in progress, which the deposit is still needed for.
  const locked = users
    .slice(1)
    .flatMap(({ account }) => contractsOf(world, account).filter((one) => contractHeld(world, one) > 0));
  // Adds the reason that blocks the refund, which shows at once why a deposit is still held.
  expect(locked.map((contract) => [contract.contractNo, refundBlock(world, contract)])).toEqual([]);
  await sandbox.stop();
});
