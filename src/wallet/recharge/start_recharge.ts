import type { Money } from '@/core/money';
import { platformName } from '@/platform/device';
import { markPlace } from '@/ui_kit/navigation';
import { showInfoToast, showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { PaymentNotCompleted } from '../payments/pay_gateway';
import { loadWalletRules } from '../wallet_rules';
import { appleRecharge } from './apple_recharge';
import { createRechargeOrder, loadRechargeChannels, rechargePayment } from './recharge_api';
import { askForAmount, askForTier } from './recharge_sheets';

/**
 * Sells beans in the way of the platform, and gives how many have arrived. Fails with what went wrong; that the user
 * changed his mind is no failure.
 */
export async function startRecharge(scope: ScreenScope): Promise<Money | undefined> {
  try {
    return await (platformName() === 'ios' ? rechargeWithApple(scope) : rechargeWithPayChannel(scope));
  } catch (error) {
    if (!isChangeOfMind(error)) throw error;
    if (scope.isShown) showInfoToast(error.message);
    return undefined;
  }
}

const isChangeOfMind = (error: unknown): error is Error =>
  error instanceof PaymentNotCompleted || (error instanceof Error && error.message.includes('已取消支付'));

async function rechargeWithApple(scope: ScreenScope): Promise<Money | undefined> {
  const isStillHere = markPlace();
  const tiers = await appleRecharge.loadTiers();
  if (!isStillHere()) return undefined;
  if (!tiers.length) return void showWarningToast('暂未开放充值档位');
  const prices = await appleRecharge.loadStorePrices(tiers);
  const offered = tiers.filter(({ productId }) => prices.get(productId));
  if (!isStillHere()) return undefined;
  if (!offered.length) return void showWarningToast('充值档位暂不可用，请稍后再试');
  const tier = await askForTier(offered, prices);
  // Who listens to `onVerified` tells the user, also when this takes longer than anybody waits.
  if (!tier || !scope.isShown) return undefined;
  const { coinCents, debtOffsetCents } = await appleRecharge.purchase(tier);
  return coinCents - debtOffsetCents;
}

async function rechargeWithPayChannel(scope: ScreenScope): Promise<Money | undefined> {
  const isStillHere = markPlace();
  const [channels, rules] = await Promise.all([loadRechargeChannels(), loadWalletRules()]);
  if (!isStillHere()) return undefined;
  if (!channels.length) return void showWarningToast('后台暂未配置可用充值通道');
  const choice = await askForAmount(channels, rules);
  if (!choice || !scope.isShown) return undefined;
  const { amount, channel } = choice;
  await rechargePayment.pay(scope, `${amount} ${channel}`, () => createRechargeOrder(amount, channel));
  if (scope.isShown) showSuccessToast('充值成功');
  return amount;
}
