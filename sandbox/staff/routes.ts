import { type Account, demoPhones } from '../accounts';
import { countTalks } from '../orders/quotes/changes';
import { applicationBlock } from '../providers/onboarding/applying';
import { type Routes, refuse } from '../routes';
import { walletsIn } from '../wallet/wallets';
import { offlineReplyOf, receptionIn, welcomeOf } from './reception';

export const isStaff = ({ phone }: Account) => phone === demoPhones.orderService || phone === demoPhones.hr;

export const staffRoutes: Routes = {
  'GET /app/staff/capabilities': ({ world, me }) => {
    const wallet = walletsIn(world).of(me);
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

  'GET /app/staff/order/me': ({ world, me }) => {
    if (me.phone !== demoPhones.orderService) refuse('当前账号不是订单客服', 403);
    const reception = receptionIn(world);
    return {
      staffId: me.id,
      staffNo: 'CS001',
      nickname: me.nickname,
      avatar: me.avatar,
      ...reception,
      activeTaskCount: countTalks(world, me),
      effectiveWelcomeMessage: welcomeOf(reception),
      effectiveOfflineReply: offlineReplyOf(reception),
    };
  },
};
