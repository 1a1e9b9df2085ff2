import type { Account } from '../accounts';

/**
 * Where money lies. Beans are for spending, income is what somebody earned, escrow holds the price of an
 * order until it is settled or returned. Money that enters or leaves the app comes from or goes outside.
 */
export type Book = `${'beans' | 'income' | 'escrow' | 'deposit'}:${string}` | 'platform' | 'outside';

export const beansOf = ({ id }: Account): Book => `beans:${id}`;
export const incomeOf = ({ id }: Account): Book => `income:${id}`;
export const escrowOf = (orderId: string): Book => `escrow:${orderId}`;
export const depositOf = (direction: string): Book => `deposit:${direction}`;

/** An amount as the backend writes it: "12.34". */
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

/** What the owner of an account reads about a movement. Only the type is a must. */
export interface Line {
  type: LogType;
  /** The number of the order, the gift or whatever it was about. */
  bizId?: string;
  title?: string;
  remark?: string;
  picture?: string;
  /** The other party. */
  counterpart?: { role: string; account: Account };
  fields?: { label: string; value: string; copyable?: boolean }[];
  /** Income that cannot be withdrawn before. */
  releaseAt?: number;
  /** The part of it that is free of tax. */
  exemptCents?: number;
}
