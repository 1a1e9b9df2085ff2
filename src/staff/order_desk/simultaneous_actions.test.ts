import { reaction } from 'mobx';
import { expect, test } from 'vitest';
import { pages } from '@/app/navigation/pages';
import { connectSandbox, signIn } from '@/core/testing';
import { OrderActionRunner } from '@/orders/actions/order_action_runner';
import type { OrderSide } from '@/orders/order_status';
import { fetchHallOrders, fetchServiceOrderPage } from '@/orders/orders_api';
import { ConsultScreen } from '@/orders/quotes/consult/consult_screen';
import { isOpenQuote, type OrderQuote } from '@/orders/quotes/order_quote';
import { fetchIssuedQuotes, fetchMyQuotes } from '@/orders/quotes/quotes_api';
import { orderGuidance } from '@/orders/rules/order_guidance';
import type { ServiceOrder } from '@/orders/service_order';
import { replaceAll } from '@/ui_kit/navigation';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../sandbox/accounts';
import { appUser } from '../../../sandbox/chat/people/app_user';
import { ordersIn } from '../../../sandbox/orders/orders';
import type { Sandbox } from '../../../sandbox/server';
import { seededRandom } from '../../../sandbox/testing';
import { ledgerIn } from '../../../sandbox/wallet/ledger';
import { answerUntil, watchChanges } from '../testing';
import { fetchStaffOrders } from './order_desk_api';
import { orderChoices } from './order_detail/staff_order_action_bar';
import type { StaffOrder } from './staff_order';
import { StaffOrderActions } from './staff_order_actions';

const phones = { buyer: demoPhones.buyer, provider: demoPhones.provider, staff: demoPhones.orderService };
type Person = keyof typeof phones;
const people = Object.keys(phones) as Person[];

/** An action that the app offers for an order or a quote. */
interface Job {
  name: string;
  id: string;
  run: (scope: ScreenScope) => unknown;
}

async function jobsOf(person: Person): Promise<Job[]> {
  const quotes = await (person === 'buyer' ? fetchMyQuotes() : fetchIssuedQuotes());
  const forQuotes = quotes.flatMap((quote) => [quote, ...quote.children]).flatMap(quoteJobs);
  if (person === 'staff') return [...(await fetchStaffOrders(1)).rows.flatMap(staffJobs), ...forQuotes];
  const { rows } = await fetchServiceOrderPage(person, { statuses: [], excludeStatuses: ['CANCELLED'] });
  const hall = person === 'provider' ? await fetchHallOrders() : [];
  return [...[...rows, ...hall].flatMap((order) => orderJobs(order, person)), ...forQuotes];
}

function orderJobs(order: ServiceOrder, side: OrderSide): Job[] {
  const { action, buttons } = orderGuidance(order, side);
  return [action, ...buttons.map((button) => button.action)]
    .filter((name) => name !== undefined && name !== 'PROOF')
    .map((name) => ({
      name,
      id: order.id,
      run: (scope) => new OrderActionRunner(scope).runOrderAction(order, name),
    }));
}

function staffJobs(order: StaffOrder): Job[] {
  const { due, others } = orderChoices(order);
  return [due, ...others]
    .filter((name) => name !== undefined && name !== 'group')
    .map((name) => ({ name, id: order.id, run: (scope) => new StaffOrderActions(scope).run(order, name) }));
}

function quoteJobs(quote: OrderQuote): Job[] {
  const { id, viewerRole, status } = quote;
  const end: Job = { name: 'end', id, run: (scope) => new ConsultScreen(scope, id, quote).end(quote) };
  const pay: Job = { name: 'pay', id, run: (scope) => new ConsultScreen(scope, id, quote).pay(quote) };
  if (!isOpenQuote(quote)) return [];
  return viewerRole === 'BUYER' && status === 'SENT' ? [pay, end] : [end];
}

/** What each person may do while the app waits for the confirmation of another. Codes in capitals are order actions. */
const interferences: Record<Person, string[]> = {
  buyer: ['CANCEL', 'CONFIRM', 'disputes'],
  provider: ['ACCEPT', 'REJECT', 'disputes', 'grab'],
  staff: ['publish', 'freeze', 'unfreeze', 'cancel'],
};

async function interfere({ world }: Sandbox, id: string, person: Person, call: string) {
  const order = ordersIn(world).get(id);
  const root = person === 'staff' ? 'staff/order/orders' : 'service-orders';
  const name = call === call.toUpperCase() ? 'actions' : call;
  const path = order ? `${root}/${id}/${name}` : `order-quotes/${id}/cancel`;
  const body = { action: call, version: order?.version, reason: '说不清了' };
  await appUser({ world }, phones[person]).ask(`POST /app/${path}`, body);
}

test.each([1, 2, 3])('users are told of success exactly if their own change was made (%i)', async (seed) => {
  const sandbox = await connectSandbox();
  const roll = seededRandom(seed);
  const pick = <T>(choices: readonly T[]): T => choices[roll(choices.length)]!;
  const told: string[] = [];
  const unsubscribe = reaction(
    () => toasts.current,
    (toast) => toast?.tone === 'success' && told.push(toast.text),
  );
  const known: Partial<Record<Person, Job[]>> = {};

  for (let step = 0; step < 60; step++) {
    const person = pick(people);
    await signIn(phones[person]);
    replaceAll(pages.mainShell);
    // The app often misses what the others have done, but not its own changes.
    const old = known[person] ?? [];
    const jobs = old.length && roll(3) ? old : await jobsOf(person);
    const { name, id, run } = pick(jobs);
    known[person] = jobs.filter((job) => job.id !== id);
    const way = pick(['once', 'with a lost answer', 'with a lost answer', 'twice', 'and goes back']);
    told.length = 0;
    const accepted = new Set<string>();
    const stopWatching = watchChanges(accepted, way === 'with a lost answer');

    const scope = new ScreenScope();
    const work = Promise.all([run(scope), way === 'twice' && run(scope)]);
    if (way === 'and goes back') scope.close();
    await answerUntil(work, async () => {
      const other = pick(people.filter((one) => one !== person));
      if (roll(2)) await interfere(sandbox, id, other, pick(interferences[other]));
    });
    stopWatching();
    scope.close();
    const what = `step ${step}: ${person}, ${name} ${way}, told "${told}"`;
    expect([what, told.length]).toEqual([what, accepted.size]);
  }
  expect(ledgerIn(sandbox.world).total()).toBe(0);
  unsubscribe();
  await sandbox.stop();
});
