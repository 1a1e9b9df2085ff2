import { type Account, accountsIn, demoPhones } from '../../accounts';
import { refuse } from '../../routes';
import { type World, worldPart } from '../../world';
import { escrowOf, incomeOf } from '../books';
import { ledgerIn } from '../ledger';
import { walletRulesIn } from '../rules';
import { walletsIn } from '../wallets';
import { incomeShares, sumOf } from './earnings';
import { taxFor } from './taxes';

export interface BankCard {
  id: string;
  accountNo: string;
  accountName: string;
  bankName: string;
  bankBranch: string;
}

export interface Withdrawal extends ReturnType<typeof quote> {
  id: string;
  withdrawNo: string;
  account: Account;
  card: BankCard;
  /** "0" in review, "1" being paid, "2" paid, "3" rejected, "4" failed. */
  status: '0' | '1' | '2' | '3' | '4';
  rejectReason: string;
  appliedAt: number;
  reviewedAt: number;
  paidAt: number;
}

/** One card per user. Pending withdrawals still go to a card that was replaced. */
export const bankCardsIn = worldPart((world) => {
  const provider = accountsIn(world).withPhone(demoPhones.provider)!;
  const card: BankCard = {
    id: world.newId(),
    accountNo: '6214830012345678',
    accountName: walletsIn(world).of(provider).realName,
    bankName: '招商银行',
    bankBranch: '杭州分行',
  };
  return new Map([[provider.id, card]]);
});

const withdrawalsIn = worldPart((): Withdrawal[] => []);

export const isReturned = ({ status }: Withdrawal) => status === '3' || status === '4';

export const isUnderWay = ({ status }: Withdrawal) => status === '0' || status === '1';

export const withdrawalsOf = (world: World, account: Account) =>
  withdrawalsIn(world).filter((withdrawal) => withdrawal.account === account);

/** Calculates the fee and tax of a withdrawal. */
export function quote(world: World, account: Account, amountCents: number) {
  const { taxMethod, withdrawFeeRatePercent, withdrawMinFeeYuan } = walletRulesIn(world);
  const now = world.now();
  const free = incomeShares(world, account).filter(({ releaseAt }) => releaseAt <= now);
  if (amountCents > sumOf(free)) refuse('收益账户余额不足');
  const exemptCents = Math.min(amountCents, sumOf(free.filter(({ isExempt }) => isExempt)));
  const taxableCents = amountCents - exemptCents;
  const fee = Math.round((amountCents * Number(withdrawFeeRatePercent)) / 100);
  const feeCents = Math.max(fee, Math.round(Number(withdrawMinFeeYuan) * 100));
  const earlier = withdrawalsOf(world, account).filter((withdrawal) => !isReturned(withdrawal));
  const tax = taxFor(taxMethod, taxableCents, earlier, now);
  return {
    amountCents,
    feeCents,
    taxCents: tax.taxCents,
    actualCents: Math.max(0, amountCents - feeCents - tax.taxCents),
    taxableCents,
    exemptCents,
    taxMethod,
    taxYear: tax.year,
    taxMonth: tax.month,
    taxSnapshotJson: JSON.stringify(tax),
  };
}

/** Takes the amount from the income until it is paid out or returned. */
export function apply(world: World, account: Account, card: BankCard, amountCents: number) {
  const at = world.now();
  const withdrawal: Withdrawal = {
    ...quote(world, account, amountCents),
    id: world.newId(),
    withdrawNo: `TX${at}`,
    account,
    card,
    status: '0',
    rejectReason: '',
    appliedAt: at,
    reviewedAt: 0,
    paidAt: 0,
  };
  const { withdrawNo: bizId } = withdrawal;
  const out = { type: 'income_withdraw_freeze', bizId } as const;
  ledgerIn(world).move({ cents: amountCents, from: incomeOf(account), to: escrowOf(bizId), out, at });
  withdrawalsIn(world).unshift(withdrawal);
  return withdrawal;
}

/** The decision of the platform or the bank. */
export function decide(
  world: World,
  withdrawal: Withdrawal,
  status: Withdrawal['status'],
  rejectReason = '',
) {
  const at = world.now();
  if (!isUnderWay(withdrawal)) throw new Error(`${withdrawal.withdrawNo} is settled already`);
  const { account, amountCents, feeCents, exemptCents, withdrawNo: bizId } = withdrawal;
  const from = escrowOf(bizId);
  Object.assign(withdrawal, { status, rejectReason, reviewedAt: withdrawal.reviewedAt || at });
  if (status === '2') {
    withdrawal.paidAt = at;
    ledgerIn(world).move({ cents: feeCents, from, to: 'platform', at });
    // The payout and the tax.
    ledgerIn(world).move({ cents: amountCents - feeCents, from, to: 'outside', at });
  }
  if (isReturned(withdrawal)) {
    const line = { type: 'income_withdraw_refund', bizId, exemptCents } as const;
    ledgerIn(world).move({ cents: amountCents, from, to: incomeOf(account), in: line, at });
  }
}
