import type { Routes } from '../routes';
import { featureFlagsIn } from '../settings/feature_flags';
import { timeText } from '../world';
import { beansOf } from './books';
import { giftHoldDays } from './history';
import { earnerIdentity, incomeShares } from './income';
import { ledgerIn } from './ledger';
import { paymentsIn } from './payments';
import { rechargeRoutes } from './recharge_routes';
import { walletRulesIn } from './rules';
import { walletsIn } from './wallets';

export const walletRoutes: Routes = {
  ...rechargeRoutes,

  'GET /app/wallet/status': ({ world, me }) => {
    const { status, ...realName } = walletsIn(world).of(me);
    paymentsIn(world).takeDue();
    return {
      walletEnabled: featureFlagsIn(world).walletEnabled,
      walletStatus: status,
      balance: (ledgerIn(world).balanceOf(beansOf(me)) / 100).toFixed(2),
      fundPasswordSet: me.fundPasswordHash !== '',
      kycPhotoRequired: false,
      ...realName,
    };
  },

  'GET /app/wallet/rules': ({ world }) => walletRulesIn(world),

  'GET /app/wallet/income/summary': ({ world, me }) => {
    const identity = earnerIdentity(world, me);
    if (!identity) return { visible: false, identity };
    const shares = incomeShares(world, me);
    const held = shares.filter(({ releaseAt }) => releaseAt > world.now());
    const totalCents = sumOf(shares);
    const exemptCents = sumOf(shares.filter(({ isExempt }) => isExempt));
    return {
      visible: true,
      identity,
      totalCents,
      exemptCents,
      taxableCents: totalCents - exemptCents,
      lockedCents: sumOf(held),
      withdrawableCents: totalCents - sumOf(held),
      nextReleaseTime: held.length ? timeText(Math.min(...held.map(({ releaseAt }) => releaseAt))) : null,
      giftHoldDays,
      taxEnabled: true,
      taxMethod: 'LABOR_CUMULATIVE',
      withdrawing: false,
      taxNoticeAccepted: true,
    };
  },
};

const sumOf = (shares: { cents: number }[]) => shares.reduce((sum, { cents }) => sum + cents, 0);
