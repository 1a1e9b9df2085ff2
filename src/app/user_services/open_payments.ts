import { retryUntilSuccess } from '@/core/values/tasks';
import { hasOpenPayments } from '@/wallet/payments/payments';

/** All kinds of payments, by name. New ones have to be added here. */
export const PAYMENTS: Record<string, () => Promise<{ name: string; lookUp(): void }>> = {
  gift: () => import('@/gifts/gift_payments').then((m) => m.giftPayments),
  'income transfer': () => import('@/wallet/income/income_payments').then((m) => m.transfers),
  deposit: () => import('@/provider/contracts/deposit/deposits').then((m) => m.deposits),
  membership: () => import('@/member/centre/member_payments').then((m) => m.appMembershipPayments),
  'membership for beans': () =>
    import('@/member/centre/member_payments').then((m) => m.beanMembershipPayments),
  order: () => import('@/orders/actions/order_payments').then((m) => m.orderPayments),
  'premium id': () => import('@/member/premium_id/premium_id_payments').then((m) => m.premiumIds),
  quote: () => import('@/orders/quotes/quote_payments').then((m) => m.quotePayments),
  recharge: () => import('@/wallet/recharge/recharge_payments').then((m) => m.recharges),
  'sticker pack': () => import('@/chat/tools/stickers/pack_payments').then((m) => m.packPayments),
  withdrawal: () => import('@/wallet/income/income_payments').then((m) => m.withdrawals),
};

/** Reports the result of payments that were pending when the app was closed or the user signed out. */
export async function lookUpPayments() {
  const open = Object.keys(PAYMENTS).filter(hasOpenPayments);
  await Promise.all(open.map(async (name) => (await retryUntilSuccess(PAYMENTS[name]!)).lookUp()));
}
