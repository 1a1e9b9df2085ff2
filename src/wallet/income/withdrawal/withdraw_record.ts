import { type Money, readWholeCents } from '@/core/money';
import { exactTextOf, type JsonObject, valueIn } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';
import { readTaxBreakdown, type TaxBreakdown } from './tax_breakdown';

/** The fee and tax of a withdrawal, calculated by the backend. */
export interface WithdrawPreview {
  amount: Money;
  fee: Money;
  /** The payout after fee and tax. */
  actual: Money;
  tax: Money;
  taxable: Money;
  exempt: Money;
  taxMethod: string;
  taxBreakdown: TaxBreakdown | undefined;
}

export function readWithdrawPreview(json: JsonObject): WithdrawPreview {
  const centsIn = (key: string) => readWholeCents(valueIn(json, key) ?? 0);
  const taxMethod = exactTextOf(valueIn(json, 'taxMethod'));
  return {
    amount: centsIn('amountCents'),
    fee: centsIn('feeCents'),
    actual: centsIn('actualCents'),
    tax: centsIn('taxCents'),
    taxable: centsIn('taxableCents'),
    exempt: centsIn('exemptCents'),
    taxMethod,
    taxBreakdown: readTaxBreakdown(valueIn(json, 'taxSnapshotJson'), taxMethod),
  };
}

/** A withdrawal and its status. */
export interface WithdrawRecord extends WithdrawPreview {
  id: string;
  withdrawNo: string;
  taxYear: number | undefined;
  taxMonth: number | undefined;
  payoutChannel: string;
  payoutAccountNo: string;
  payoutBankName: string;
  /** "0" in review, "1" being paid, "2" paid, "3" rejected, "4" failed. */
  status: string;
  rejectReason: string;
  thirdTransferNo: string;
  appliedAt: Date | undefined;
  reviewedAt: Date | undefined;
  paidAt: Date | undefined;
}

export function readWithdrawRecord(json: JsonObject): WithdrawRecord {
  const textIn = (key: string) => exactTextOf(valueIn(json, key));
  const timeIn = (key: string) => readServerTime(valueIn(json, key));
  return {
    ...readWithdrawPreview(json),
    id: textIn('id'),
    withdrawNo: textIn('withdrawNo'),
    taxYear: readNumber(json.taxYear),
    taxMonth: readNumber(json.taxMonth),
    payoutChannel: textIn('payoutChannel'),
    payoutAccountNo: textIn('payoutAccountNo'),
    payoutBankName: textIn('payoutBankName'),
    status: textIn('status'),
    rejectReason: textIn('rejectReason'),
    thirdTransferNo: textIn('thirdTransferNo'),
    appliedAt: timeIn('applyTime'),
    reviewedAt: timeIn('reviewTime'),
    paidAt: timeIn('paidTime'),
  };
}

function readNumber(value: unknown): number | undefined {
  if (value === undefined || value === null) return undefined;
  if (typeof value !== 'number') throw new TypeError('Not a number');
  return Math.trunc(value);
}
