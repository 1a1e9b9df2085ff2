/*
 * Gathers the wallet routes of the other modules into one table and adds two that read the
 * wallet's state and the rules. The status answer combines the feature flag, the wallet, the
 * ledger balance and the account's fund password.
 */
import type { Routes } from '../routes';
import { featureFlagsIn } from '../settings/feature_flags';
import { beansOf, yuanText } from './books';
import { incomeRoutes } from './income/routes';
import { ledgerIn } from './ledger';
import { logRoutes } from './log_routes';
import { paymentsIn } from './payments/pay_orders';
import { realNameRoutes } from './real_name_routes';
import { rechargeRoutes } from './recharge_routes';
import { walletRulesIn } from './rules';
import { walletsIn } from './wallets';

export const walletRoutes: Routes = {
  ...realNameRoutes,
  ...rechargeRoutes,
  ...logRoutes,
  ...incomeRoutes,

  'GET /app/wallet/status': ({ world, me }) => {
    // Comes before the wallet and the balance are read, so that whatever it changes in them shows
    // in this answer.
    paymentsIn(world).takeDue();
    const { status, kycStatus, realName, rejectReason } = walletsIn(world).of(me);
    return {
      walletEnabled: featureFlagsIn(world).walletEnabled,
      walletStatus: status,
      balance: yuanText(ledgerIn(world).balanceOf(beansOf(me))),
      fundPasswordSet: me.fundPasswordHash !== '',
      kycStatus,
      realName,
      rejectReason,
      kycPhotoRequired: walletRulesIn(world).kycPhotoRequired,
    };
  },

  'GET /app/wallet/rules': ({ world }) => walletRulesIn(world),
};
