/*
 * Tells an account what it can do as staff and serves the profile of order customer service.
 * `orderStaff` answers the profile route and is also handed to `receptionRoutes`, whose routes are
 * spread into the same table.
 */
import { demoPhones, isStaff } from '../accounts';
import { countTalks } from '../orders/quotes/changes';
import { applicationBlock } from '../providers/onboarding/applying';
import { type Call, type Routes, refuse } from '../routes';
import { walletsIn } from '../wallet/wallets';
import { receptionRoutes, receptionsIn, receptionView } from './reception';

export const staffRoutes: Routes = {
  'GET /app/staff/capabilities': ({ world, me }) => {
    const wallet = walletsIn(world).of(me);
    // Wallet statuses are codes. `freezeWallet` sets "4" and goes back to "3", so a frozen wallet
    // is not active here.
    const realNameVerified = wallet.kycStatus === '1';
    const walletActive = wallet.status === '3';
    const blockReason = applicationBlock(world, me);
    return {
      staff: isStaff(me),
      realNameVerified,
      walletActive,
      providerApplicationAllowed: !blockReason,
      providerApplicationBlockReason: blockReason,
    };
  },

  'GET /app/staff/order/me': orderStaff,
  ...receptionRoutes('order', orderStaff),
};

/** The profile of an order staff member. */
function orderStaff({ world, me }: Call) {
  // Only the demo account with this phone number gets past here, so the fixed `staffNo` below
  // belongs to one person.
  if (me.phone !== demoPhones.orderService) refuse('当前账号不是订单客服', 403);
  return {
    staffId: me.id,
    staffNo: 'CS001',
    nickname: me.nickname,
    avatar: me.avatar,
    activeTaskCount: countTalks(world, me),
    maxActiveTasks: 8,
    ...receptionView(receptionsIn(world).order, 'orderWelcome'),
  };
}
