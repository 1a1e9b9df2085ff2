import { type Money, readYuan } from '@/core/money';
import { requireJsonObject } from '@/core/network';
import { readObjects } from '@/core/values/list_readers';
import { codeOf, isJsonObject, type JsonObject, readInt, textOf } from '@/core/values/readers';
import { readServerTime } from '@/core/values/times';
import { type PayableOrder, readPayableOrder } from '@/wallet/payments/payable_order';

/** The deposit of a contract: the totals, and the part of each game and service type in `scopes`. */
export interface ContractDeposit {
  contractNo: string;
  required: Money;
  paid: Money;
  forfeited: Money;
  refundable: Money;
  canPay: boolean;
  payDeadline?: Date;
  canApplyRefund: boolean;
  /** Why neither a payment nor a refund is possible now. */
  refundBlockReason: string;
  scopes: DepositScope[];
  ledger: DepositEntry[];
  /** The status of the latest refund request, or "". */
  refundStatus: string;
}

export interface DepositScope {
  gameName: string;
  serviceType: string;
  required: Money;
  /** Negative for a debt. */
  held: Money;
  /** The amount still to be paid. */
  gap: Money;
}

export interface DepositEntry {
  gameName: string;
  serviceType: string;
  entryType: string;
  change: Money;
  /** The reason of a penalty or deduction. */
  reason: string;
}

export function readContractDeposit(data: unknown): ContractDeposit {
  const json = requireJsonObject(data, '保证金格式异常');
  return {
    contractNo: textOf(json.contractNo),
    required: readYuan(json.requiredAmount),
    paid: readYuan(json.paidAmount),
    forfeited: readYuan(json.forfeitedAmount),
    refundable: readYuan(json.refundableAmount),
    canPay: json.canPay === true,
    payDeadline: readServerTime(json.payDeadline),
    canApplyRefund: json.canApplyRefund === true,
    refundBlockReason: textOf(json.refundBlockReason),
    scopes: readObjects(json.scopes, readScope),
    ledger: readObjects(json.ledger, readEntry),
    refundStatus: isJsonObject(json.refund) ? codeOf(json.refund.status) : '',
  };
}

const readScope = (json: JsonObject): DepositScope => ({
  gameName: textOf(json.gameName),
  serviceType: codeOf(json.serviceType),
  required: readYuan(json.requiredAmount),
  held: readYuan(json.heldAmount),
  gap: readYuan(json.gapAmount),
});

const readEntry = (json: JsonObject): DepositEntry => ({
  gameName: textOf(json.gameName),
  serviceType: codeOf(json.serviceType),
  entryType: codeOf(json.entryType),
  change: readYuan(json.changeAmount),
  reason: textOf(json.reason),
});

/** The total amount to pay. */
export const depositAmountDue = ({ scopes, required, paid }: ContractDeposit): Money =>
  scopes.length ? scopes.reduce((sum, { gap }) => sum + Math.max(gap, 0), 0) : Math.max(required - paid, 0);

const entryTexts: Record<string, string> = {
  PAY: '缴纳保证金',
  TOP_UP: '补缴保证金',
  PENALTY: '纠纷罚款',
  ADMIN_DEDUCT: '平台扣除',
  REFUND: '退还保证金',
};
export const depositEntryText = (entryType: string) => entryTexts[entryType] ?? '保证金变动';

const refundTexts: Record<string, string> = {
  PENDING: '待审核',
  PROCESSING: '处理中',
  APPROVED: '已退款',
  REJECTED: '已驳回',
  CANCELLED: '已取消',
};
export const refundStatusText = (status: string) => refundTexts[status] ?? status;

interface DepositPayOrder extends PayableOrder {
  /** False if the deposit is complete. */
  paymentRequired: boolean;
}

export function readDepositPayOrder(data: unknown): DepositPayOrder {
  const json = requireJsonObject(data, '保证金支付订单格式异常');
  return { paymentRequired: json.paymentRequired === true, ...readPayableOrder(json) };
}

export interface DepositPayResult {
  /** "paid", "pending" or a final failure status. */
  payStatus: string;
  /** The overpaid amount, credited to the income account. */
  excess: Money;
  /** The amount that the payment app returns, since the contract was closed before the payment arrived. */
  refunded: Money;
}

export function readDepositPayResult(data: unknown): DepositPayResult {
  const json = requireJsonObject(data, '保证金支付结果格式异常');
  return {
    payStatus: textOf(json.payStatus).toLowerCase(),
    excess: readInt(json.excessCents, 0),
    refunded: readInt(json.refundedCents, 0),
  };
}
