import { expect, test } from 'vitest';
import { type Account, accountsIn, demoPhones } from '../accounts';
import { Refusal } from '../routes';
import { World } from '../world';
import { beansOf, escrowOf, incomeOf } from './books';
import { ledgerIn, type Movement } from './ledger';

const world = new World('http://localhost');
const ledger = ledgerIn(world);
const accountWith = (phone: string): Account => accountsIn(world).withPhone(phone)!;
const buyer = accountWith(demoPhones.buyer);
const provider = accountWith(demoPhones.provider);
const owned = [beansOf(buyer), beansOf(provider), incomeOf(provider)];

test('money is never created or lost, and each entry continues from the previous balance', () => {
  const order = escrowOf('order');
  const kinds: Omit<Movement, 'cents'>[] = [
    { from: 'outside', to: beansOf(buyer), in: { type: 'wallet_recharge' } },
    { from: beansOf(buyer), to: order, out: { type: 'provider_order_escrow' } },
    { from: order, to: beansOf(buyer), in: { type: 'PROVIDER_ORDER_ESCROW_REFUND' } },
    { from: order, to: incomeOf(provider), in: { type: 'provider_order_settlement' } },
    { from: order, to: 'platform' },
    {
      from: incomeOf(provider),
      to: beansOf(provider),
      out: { type: 'income_transfer_out' },
      in: { type: 'income_transfer_in' },
    },
  ];
  let refused = 0;
  for (let step = 0; step < 3000; step++) {
    const before = owned.map((book) => ledger.balanceOf(book));
    try {
      ledger.move({ ...kinds[(step * 7) % kinds.length]!, cents: (step * 7919) % 90_000 });
    } catch (error) {
      expect(error).toBeInstanceOf(Refusal);
      expect(owned.map((book) => ledger.balanceOf(book))).toEqual(before);
      refused += 1;
    }
  }
  expect(refused).toBeGreaterThan(0);
  expect(ledger.total()).toBe(0);
  for (const book of owned) {
    let balance = 0;
    for (const { before, after, cents } of ledger.entriesOf(book)) {
      expect([before, after]).toEqual([balance, balance + cents]);
      expect(after).toBeGreaterThanOrEqual(0);
      balance = after;
    }
    expect(ledger.balanceOf(book)).toBe(balance);
  }
});

test('movements without an entry for the owner, or with fractions of a cent, throw an error', () => {
  const out = { type: 'gift_send' } as const;
  expect(() => ledger.move({ cents: 100, from: beansOf(buyer), to: 'platform' })).toThrow('line');
  expect(() => ledger.move({ cents: 0.5, from: beansOf(buyer), to: 'platform', out })).toThrow('cents');
});
