import { type Account, demoPhones } from '../accounts';
import { countTalks } from '../orders/quotes/changes';
import { providerOf } from '../providers/providers';
import { type Routes, refuse } from '../routes';
import { walletsIn } from '../wallet/wallets';
import type { World } from '../world';
import { offlineReplyOf, receptionIn, welcomeOf } from './reception';

export const isStaff = ({ phone }: Account) => phone === demoPhones.orderService || phone === demoPhones.hr;

export const staffRoutes: Routes = {
  'GET /app/staff/capabilities': ({ world, me }) => {
    const wallet = walletsIn(world).of(me);
    const realNameVerified = wallet.kycStatus === '1';
    const walletActive = wallet.status === '3';
    const blockReason = applicationBlock(world, me, realNameVerified, walletActive);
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

function applicationBlock(
  world: World,
  me: Account,
  realNameVerified: boolean,
  walletActive: boolean,
): string {
  if (isStaff(me)) return '平台客服不能申请成为大神';
  if (providerOf(world, me)) return '你已经是大神了';
  if (!realNameVerified) return '请先完成实名认证';
  return walletActive ? '' : '请先开通钱包';
}
