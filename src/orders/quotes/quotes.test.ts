import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { connectSandbox, signIn } from '@/core/testing';
import { accountsIn, demoPhones } from '../../../sandbox/accounts';
import type { Sandbox } from '../../../sandbox/server';
import { awaitingReception, receiveOnOpening } from './awaiting_reception';
import { isAwaitingReception, quoteDisplayTitle, readOrderQuote, readOrderQuotes } from './order_quote';
import { fetchConsult, fetchMyQuotes } from './quotes_api';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await connectSandbox();
});
afterAll(() => sandbox.stop());

test('a quote is read with missing fields; one invalid element fails the list', () => {
  const quote = readOrderQuote({ quoteKind: 'package', amount: '12.50', csOffline: 'true', children: {} });
  expect(quote).toMatchObject({ isPackage: false, amount: 1250, csOffline: false, children: [] });
  expect(() => readOrderQuotes([{}, 'x'])).toThrow();
  const talk = { orderSource: 'HOME_CUSTOM', status: 'REQUESTED', gameName: '雪原求生' };
  const titles = [talk, { ...talk, title: '冲分' }, { requirementText: '找人练枪' }, {}].map((json) =>
    quoteDisplayTitle(readOrderQuote(json)),
  );
  expect(titles).toEqual(['雪原求生咨询', '冲分', '找人练枪', '自定义需求']);
  expect(isAwaitingReception(readOrderQuote(talk))).toBe(true);
  expect(isAwaitingReception(readOrderQuote({ ...talk, csAcceptedTime: 1772672820000 }))).toBe(false);
  expect(isAwaitingReception(readOrderQuote({ ...talk, parentQuoteId: '5' }))).toBe(false);
});

test('customer service sees waiting buyers, and opening the chat accepts them', async () => {
  const { imUserId } = accountsIn(sandbox.world).named('星辰');
  await signIn(demoPhones.buyer);
  await awaitingReception.refreshAwaitingReception();
  expect(awaitingReception.hasAwaitingBuyer(imUserId)).toBe(false);
  expect((await fetchMyQuotes()).length).toBeGreaterThan(1);

  await signIn(demoPhones.orderService);
  // The first request fails and is retried.
  sandbox.control.refuse({ path: '/app/staff/capabilities', status: 502 });
  await awaitingReception.refreshAwaitingReception();
  await vi.waitFor(() => expect(awaitingReception.hasAwaitingBuyer(imUserId)).toBe(true));
  expect(await receiveOnOpening(imUserId)).toMatchObject({ isReceived: true });
  expect(awaitingReception.hasAwaitingBuyer(imUserId)).toBe(false);
  expect(await receiveOnOpening(imUserId)).toMatchObject({ isReceived: false });
  expect((await fetchConsult(imUserId))?.csAcceptedTime).toBeInstanceOf(Date);
});
