/*
 * Lets tests and demos steer the wallet from outside: how payments end, which rules apply, and
 * what reviewers or Apple decide. Each control takes the world first and then its options, and
 * those about a user find the account by phone. They change the same stores that the app's routes
 * read, so the effect shows in the next call.
 */
import { accountWith } from '../control';
import type { World } from '../world';
import { beansOf } from './books';
import { decide, isUnderWay, type Withdrawal, withdrawalsOf } from './income/withdrawals';
import { ledgerIn } from './ledger';
import { appStoreIn } from './payments/app_store';
import { type PayOutcome, payAppsIn } from './payments/pay_apps';
import { reviewRealName } from './real_name_routes';
import { appleRechargesIn } from './recharge_routes';
import { type WalletRules, walletRulesIn } from './rules';
import { walletsIn } from './wallets';

export const walletControls = {
  payApps(world: World, { outcome }: { outcome: PayOutcome | 'ask' }) {
    payAppsIn(world).outcome = outcome;
  },

  walletRules(world: World, rules: Partial<WalletRules>) {
    // Merged into the current rules: those not passed keep their values.
    Object.assign(walletRulesIn(world), rules);
  },

  reviewRealName,

  freezeWallet(world: World, { phone, frozen = true }: { phone: string; frozen?: boolean }) {
    walletsIn(world).of(accountWith(world, phone)).status = frozen ? '4' : '3';
  },

  reviewWithdrawal(
    world: World,
    { phone, status, reason }: { phone: string; status: Withdrawal['status']; reason?: string },
  ) {
    const latest = withdrawalsOf(world, accountWith(world, phone)).find(isUnderWay);
    // Thrown as a plain error instead of `refuse`, because this is a mistake of the control's
    // caller.
    if (!latest) throw new Error(`${phone} has no withdrawal under way`);
    decide(world, latest, status, reason);
  },

  refundByApple(world: World, { phone }: { phone: string }) {
    const account = accountWith(world, phone);
    const { credited, debts } = appleRechargesIn(world);
    // The last purchase in the list that was credited to this account and is not refunded yet, so
    // repeated calls work backwards through the purchases.
    const purchase = appStoreIn(world)
      .all()
      .findLast(({ id, isRefunded }) => !isRefunded && credited.get(id)?.account === account);
    if (!purchase) throw new Error(`${phone} has no purchase to refund`);
    purchase.isRefunded = true;
    const { coinCents } = credited.get(purchase.id)!;
    const from = beansOf(account);
    // Takes no more than the beans that are left, so a refund does not push the balance below
    // zero.
    const cents = Math.min(coinCents, ledgerIn(world).balanceOf(from));
    ledgerIn(world).move({ cents, from, to: 'outside', out: { type: 'iap_refund', bizId: purchase.id } });
    // What could not be taken back is added to the account's debt. If 6,800 cents were credited
    // and 5,000 are left, 5,000 move out and 1,800 become debt.
    debts.set(account.id, (debts.get(account.id) ?? 0) + coinCents - cents);
  },
};
