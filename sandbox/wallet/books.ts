import type { Account } from '../accounts';

/**
 * The accounts of the ledger. Beans are for spending, income is what users have earned, and escrow holds the
 * price of an order until it is paid out or refunded. "outside" is for money that enters or leaves the app.
 */
export type Book = `${'beans' | 'income' | 'escrow' | 'deposit'}:${string}` | 'platform' | 'outside';

export const beansOf = ({ id }: Account): Book => `beans:${id}`;
export const incomeOf = ({ id }: Account): Book => `income:${id}`;
export const escrowOf = (orderId: string): Book => `escrow:${orderId}`;
export const depositOf = (direction: string): Book => `deposit:${direction}`;

/** An amount as the backend sends it: "12.34". */
export const yuanText = (cents: number) => (cents / 100).toFixed(2);

export type LogType =
  | 'wallet_recharge'
  | 'iap_refund'
  | 'iap_debt_offset'
  | 'iap_refund_reversal'
  | 'member_order'
  | 'premium_id_purchase'
  | 'gift_send'
  | 'sticker_purchase'
  | 'gift_receive'
  | 'provider_order_escrow'
  | 'PROVIDER_ORDER_ESCROW_REFUND'
  | 'provider_order_settlement'
  | 'provider_order_service_commission'
  | 'provider_order_reward'
  | 'provider_dispute_refund'
  | 'provider_deposit_refund'
  | 'income_transfer_out'
  | 'income_transfer_in'
  | 'income_withdraw_freeze'
  | 'income_withdraw_refund';

/** How a movement appears in the owner's log. Only the type is required. */
export interface Line {
  type: LogType;
  /** The number of the order, gift or other subject. */
  bizId?: string;
  title?: string;
  remark?: string;
  picture?: string;
  /** The other party. */
  counterpart?: { role: string; account: Account };
  fields?: { label: string; value: string; copyable?: boolean }[];
  /** The income cannot be withdrawn before this time. */
  releaseAt?: number;
  /** The tax-free part of the amount. */
  exemptCents?: number;
}
