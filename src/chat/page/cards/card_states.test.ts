import { when } from 'mobx';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { OrderSplitCard } from '@/chat_service/messages/payloads/order_cards';
import { enterChat } from '@/chat_service/testing';
import { connectSandbox, signIn } from '@/core/testing';
import { stack } from '@/ui_kit/navigation/stack';
import { toasts } from '@/ui_kit/overlays/toasts';
import { ScreenScope } from '@/ui_kit/screen_model';
import { demoPhones } from '../../../../sandbox/accounts';
import { quotesIn } from '../../../../sandbox/orders/quotes/quote';
import { seedId } from '../../../../sandbox/seed_ids';
import type { Sandbox } from '../../../../sandbox/server';
import { ChatScreen } from '../chat_page/chat_screen';
import { CardStates, noteOrderProgressCard, quoteStates, renewCardStates, splitStates } from './card_states';
import { revokeQuote } from './quote_revocation';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());
afterEach(() => void vi.useRealTimers());

test('cards that appear together share their requests, and stale states are requested again', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const asked: number[] = [];
  let answer = 'SENT';
  const states = new CardStates<string>(
    (id) => id,
    async (ids) => {
      asked.push(ids.length);
      const states = new Map(ids.filter((id) => id !== '3').map((id) => [id, answer]));
      await Promise.resolve();
      return states;
    },
  );
  const ids = Array.from({ length: 120 }, (_, index) => String(index));
  const request = async (wanted = ids) => {
    for (const id of [...wanted, ...wanted, '']) states.request(id);
    await new Promise((resolve) => setTimeout(resolve));
    return asked.splice(0);
  };
  expect(await request()).toEqual([50, 50, 20]);
  expect([states.stateOf('7'), states.stateOf('3')]).toEqual(['SENT', '']);
  vi.advanceTimersByTime(29_000);
  expect(await request()).toEqual([]);
  vi.advanceTimersByTime(1000);
  expect(await request(['7'])).toEqual([1]);

  // A response may be stale if its request was sent before the states were renewed.
  states.renew();
  states.request('7');
  await Promise.resolve();
  states.renew();
  answer = 'PAID';
  await when(() => states.stateOf('7') === 'SENT');
  expect(await request(['7'])).toEqual([1, 1]);
  expect(states.stateOf('7')).toBe('PAID');
});

test('cards load the state of their quote or share', async () => {
  await signIn(demoPhones.provider);
  const card = { orderId: seedId('order', 1), slotNo: 1, invitee: '南枝' } as OrderSplitCard;
  const quote = seedId('quote', 0);
  quoteStates.request('9'.repeat(20_000));
  quoteStates.request(quote);
  splitStates.request(card);
  splitStates.request({ ...card, slotNo: 0 });
  await when(() => quoteStates.stateOf(quote) === 'SENT' && splitStates.stateOf(card) === 'PENDING');

  // The offer expires while its card is visible.
  const leave = quoteStates.follow(() => quoteStates.request(quote));
  quotesIn(sandbox.world).get(quote)!.status = 'EXPIRED';
  const step = { orderId: '1', action: 'QUOTE_PAID' } as Parameters<typeof noteOrderProgressCard>[0];
  noteOrderProgressCard({ ...step, at: new Date(Date.now() - 180_000) });
  expect(quoteStates.stateOf(quote)).toBe('SENT');
  noteOrderProgressCard({ ...step, at: new Date() });
  await when(() => quoteStates.stateOf(quote) === 'EXPIRED');

  // A failed request is retried.
  quotesIn(sandbox.world).get(quote)!.status = 'SENT';
  sandbox.control.refuse({ path: '/app/order-quotes/card-states', times: 1 });
  renewCardStates();
  await expect.poll(() => quoteStates.stateOf(quote)).toBe('SENT');
  leave();
});

test('an offer can be withdrawn even if the states are renewed while the dialog is open', async () => {
  await signIn(demoPhones.provider);
  const quote = seedId('quote', 0);
  quoteStates.request(quote);
  await when(() => quoteStates.stateOf(quote) === 'SENT');
  const revoking = revokeQuote(quote);
  await expect.poll(() => stack.top?.params).toMatchObject({ title: '撤回这一单？' });
  renewCardStates();
  expect(quoteStates.stateOf(quote)).toBe('SENT');
  stack.top!.close(true);
  await revoking;
  expect([toasts.current?.text, quoteStates.stateOf(quote)]).toEqual(['已撤回', 'CANCELLED']);
  expect(quotesIn(sandbox.world).get(quote)!.status).toBe('CANCELLED');
});

test('a visible offer shows that it has expired within a minute', async () => {
  await enterChat(demoPhones.provider);
  quotesIn(sandbox.world).get(seedId('quote', 0))!.status = 'SENT';
  vi.useFakeTimers({ toFake: ['setInterval'] });
  const quote = seedId('quote', 0);
  const scope = new ScreenScope();
  new ChatScreen(scope, { conversationId: 'c2c_any' });
  scope.onClose(quoteStates.follow(() => quoteStates.request(quote)));
  await when(() => quoteStates.stateOf(quote) === 'SENT');
  quotesIn(sandbox.world).get(quote)!.status = 'EXPIRED';
  vi.advanceTimersByTime(60_000);
  await when(() => quoteStates.stateOf(quote) === 'EXPIRED');
  scope.close();
});
