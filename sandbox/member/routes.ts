import { accountWith } from '../control';
import type { Routes } from '../routes';
import { timeText, type World } from '../world';
import { configurationRecord } from './configuration';
import { earnGrowth, growthRecord, setUserLevel } from './growth';
import { membershipOf, setVipLevel } from './memberships';
import {
  createPlanOrder,
  findPlanOrder,
  isFirstPurchase,
  memberPayChannels,
  openPlanShop,
  payWithBeans,
  verifyWithApple,
} from './plan_orders';

export const memberRoutes: Routes = {
  'GET /app/member/config': ({ world }) => {
    openPlanShop(world);
    return configurationRecord();
  },

  'GET /app/member/me': ({ world, me }) => {
    const { level, expiresAt, trialEndsAt = 0 } = membershipOf(world, me);
    return {
      ...growthRecord(world, me),
      vipLevel: level,
      vipActive: expiresAt > world.now(),
      vipExpireTime: expiresAt ? timeText(expiresAt) : null,
      firstPurchaseEligible: isFirstPurchase(world, me),
      iosTrialExpireTime: trialEndsAt > world.now() ? timeText(trialEndsAt) : null,
    };
  },

  'POST /app/member/growth/check-in': ({ world, me }) => earnGrowth(world, me, 'daily_login'),

  'GET /app/member/pay/channels': ({ text }) => memberPayChannels(text('platform')),

  'POST /app/member/pay/order/create': createPlanOrder,
  'POST /app/member/pay/order/balance': payWithBeans,
  'POST /app/member/pay/order/apple/verify': verifyWithApple,
  'GET /app/member/pay/order/:orderNo': (call) => findPlanOrder(call, call.param('orderNo')),
};

export const memberControls = {
  /** Sets the growth level, the VIP level or both. A VIP level of 0 ends the membership. */
  changeMember(
    world: World,
    { phone, userLevel, vipLevel }: { phone: string; userLevel?: number; vipLevel?: number },
  ) {
    const account = accountWith(world, phone);
    if (userLevel !== undefined) setUserLevel(world, account, userLevel);
    if (vipLevel !== undefined) setVipLevel(world, account, vipLevel);
  },
};
