import { accountWith } from '../control';
import { providerOf } from '../providers/providers';
import type { Routes } from '../routes';
import { timeText, type World } from '../world';
import { configurationRecord } from './configuration';
import { earnGrowth, growthRecord, setUserLevel } from './growth';
import { membershipOf, setVipLevel, vipLevelOf } from './memberships';
import {
  createPlanOrder,
  currentLevelName,
  findPlanOrder,
  isFirstPurchase,
  memberPayChannels,
  openPlanShop,
  payWithBeans,
  verifyWithApple,
} from './plan_orders';
import { vipLevels } from './vip_levels';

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

  'GET /app/member/provider-entitlement': ({ world, me }) => {
    const level = vipLevelOf(world, me);
    const { maxGames, maxServicesPerGame } = vipLevels[level]!;
    const provider = providerOf(world, me);
    const active = provider?.authorizations.filter(({ status }) => status === 'ACTIVE') ?? [];
    return {
      provider: provider !== undefined,
      levelName: currentLevelName(world, me),
      vipActive: level > 0,
      maxGames,
      maxServicesPerGame,
      usedGames: new Set(active.map(({ gameId }) => gameId)).size,
      usedDirections: active.length,
      grace: null,
      memberRequired: provider !== undefined,
    };
  },

  'POST /app/member/pay/order/create': createPlanOrder,
  'POST /app/member/pay/order/balance': payWithBeans,
  'POST /app/member/pay/order/apple/verify': verifyWithApple,
  'GET /app/member/pay/order/:orderNo': (call) => findPlanOrder(call, call.param('orderNo')),
};

export const memberControls = {
  /** Puts somebody on other levels: of growth, and of the membership, where 0 ends it. */
  changeMember(
    world: World,
    { phone, userLevel, vipLevel }: { phone: string; userLevel?: number; vipLevel?: number },
  ) {
    const account = accountWith(world, phone);
    if (userLevel !== undefined) setUserLevel(world, account, userLevel);
    if (vipLevel !== undefined) setVipLevel(world, account, vipLevel);
  },
};
