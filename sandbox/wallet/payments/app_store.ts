import { createHash } from 'node:crypto';
import type { Account } from '../../accounts';
import { worldPart } from '../../world';

/** The app has the same prefix in its settings. */
export const accountTokenPrefix = 'tavrel-account:';

/** The UUID that identifies an account in App Store purchases. */
export function accountTokenOf({ id }: Account): string {
  const bytes = createHash('sha256')
    .update(accountTokenPrefix + id)
    .digest()
    .subarray(0, 16);
  bytes[6] = (bytes[6]! & 0x0f) | 0x50;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  return bytes.toString('hex').replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

export interface Transaction {
  readonly id: string;
  readonly productId: string;
  /** Identifies the account that made the purchase. */
  readonly accountToken: string;
  isFinished: boolean;
  isRefunded: boolean;
}

/**
 * A simulated App Store with the products of all features. It has a single customer, the user of the phone.
 */
class AppStore {
  /** Formatted prices by product. */
  readonly prices = new Map<string, string>();
  /** Products that can be restored, unlike consumable ones. */
  readonly subscriptions = new Set<string>();
  private readonly transactions: Transaction[] = [];

  sell(productId: string, accountToken: string): Transaction {
    const id = String(2_000_000_700_000_000 + this.transactions.length);
    const transaction = { id, productId, accountToken, isFinished: false, isRefunded: false };
    this.transactions.push(transaction);
    return transaction;
  }

  find(id: string): Transaction | undefined {
    return this.transactions.find((transaction) => transaction.id === id);
  }

  withReceipt = (receipt: string) => this.find(receipt.replace(/^receipt-/, ''));

  all(): readonly Transaction[] {
    return this.transactions;
  }
}

export const appStoreIn = worldPart(() => new AppStore());

/** A purchase as the phone passes it to the app. */
export const purchaseRecord = ({ id, productId }: Transaction, state = 'purchased') => ({
  productId,
  transactionId: id,
  state,
  serverReceipt: `receipt-${id}`,
  localReceipt: '',
});
