import { demoPhones } from '../accounts';
import type { Routes } from '../routes';
import { featureFlagsIn } from '../settings/feature_flags';
import { timeText } from '../world';
import { ledgerIn, sumOf } from './ledger';
import { walletsIn } from './wallets';

const earners: Record<string, string> = {
  [demoPhones.provider]: 'PROVIDER',
  [demoPhones.secondProvider]: 'PROVIDER',
  [demoPhones.orderService]: 'ORDER_SERVICE',
};

export const walletRoutes: Routes = {
  'GET /app/wallet/status': ({ world, me }) => {
    const { status, ...realName } = walletsIn(world).of(me);
    return {
      walletEnabled: featureFlagsIn(world).walletEnabled,
      walletStatus: status,
      balance: (ledgerIn(world).balanceOf(me.id) / 100).toFixed(2),
      fundPasswordSet: me.fundPasswordHash !== '',
      kycPhotoRequired: false,
      ...realName,
    };
  },

  'GET /app/wallet/rules': () => ({
    withdrawMinCents: 1_000,
    withdrawMaxCents: 2_000_000,
    withdrawDailyMaxCents: 5_000_000,
    rechargeMinCents: 100,
    rechargeMaxCents: 500_000,
    rechargeDailyMaxCents: 2_000_000,
  }),

  'GET /app/wallet/income/summary': ({ world, me }) => {
    const identity = earners[me.username];
    if (!identity) return { visible: false, identity: '' };
    const entries = ledgerIn(world).of(me.id, 'income');
    const held = entries.filter(({ releaseAt = 0 }) => releaseAt > world.now());
    const total = sumOf(entries);
    return {
      visible: true,
      identity,
      totalCents: total,
      taxableCents: total,
      exemptCents: 0,
      lockedCents: sumOf(held),
      withdrawableCents: total - sumOf(held),
      nextReleaseTime: held.length ? timeText(Math.min(...held.map(({ releaseAt = 0 }) => releaseAt))) : null,
      giftHoldDays: 7,
      taxEnabled: true,
      taxMethod: 'LABOR_CUMULATIVE',
      withdrawing: false,
      taxNoticeAccepted: true,
    };
  },
};
