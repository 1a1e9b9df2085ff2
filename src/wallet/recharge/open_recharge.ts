import { accountCache, activeAccountId } from '@/core/storage/cache_store';
import { queryRecharge } from './recharge_api';

const KEY = 'wallet_recharge_open_v1';
const LIFETIME = 24 * 3600_000;

/**
 * The recharge that the user went to pay and of whose payment he has not heard. The phone may end this app
 * while the payment app is in front, and what was given up can still be paid there, so the device remembers it.
 */
export const openRecharge = {
  remember: (orderNo: string) => accountCache.keep(KEY, orderNo, LIFETIME),

  forget() {
    if (activeAccountId()) accountCache.remove(KEY);
  },

  /** Answers whether it was paid after all; true only once. */
  async wasPaid(): Promise<boolean> {
    const orderNo = activeAccountId() && accountCache.readText(KEY);
    if (!orderNo) return false;
    const { payStatus } = await queryRecharge(orderNo);
    if (payStatus.toLowerCase() === 'pending' || accountCache.readText(KEY) !== orderNo) return false;
    this.forget();
    return payStatus.toLowerCase() === 'paid';
  },
};
