import { platformName } from '@/platform/device';
import { markPlace } from '@/ui_kit/navigation';
import { showInfoToast, showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { PaymentNotCompleted, payGateway } from '../payments/pay_gateway';
import { loadWalletRules } from '../wallet_rules';
import { appleRecharge } from './apple_recharge';
import { openRecharge } from './open_recharge';
import {
  createRechargeOrder,
  loadRechargeChannels,
  queryRecharge,
  waitForRechargePaid,
} from './recharge_api';
import { askForAmount, askForTier } from './recharge_sheets';

/** Sells beans in the way of the platform. Fails with what went wrong; that the user changed his mind is no failure. */
export async function startRecharge(scope: ScreenScope): Promise<void> {
  try {
    if (platformName() === 'ios') await rechargeWithApple(scope);
    else await rechargeWithPayChannel(scope);
  } catch (error) {
    if (!isChangeOfMind(error)) throw error;
    if (scope.isShown) showInfoToast(error.message);
  }
}

const isChangeOfMind = (error: unknown): error is Error =>
  error instanceof PaymentNotCompleted || (error instanceof Error && error.message.includes('已取消支付'));

async function rechargeWithApple(scope: ScreenScope): Promise<void> {
  const isStillHere = markPlace();
  const tiers = await appleRecharge.loadTiers();
  if (!isStillHere()) return;
  if (!tiers.length) return showWarningToast('暂未开放充值档位');
  const prices = await appleRecharge.loadStorePrices(tiers);
  const offered = tiers.filter(({ productId }) => prices.get(productId));
  if (!isStillHere()) return;
  if (!offered.length) return showWarningToast('充值档位暂不可用，请稍后再试');
  const tier = await askForTier(offered, prices);
  // Who listens to `onVerified` tells the user, also when this takes longer than anybody waits.
  if (tier && scope.isShown) await appleRecharge.purchase(tier);
}

async function rechargeWithPayChannel(scope: ScreenScope): Promise<void> {
  const isStillHere = markPlace();
  const [channels, rules] = await Promise.all([loadRechargeChannels(), loadWalletRules()]);
  if (!isStillHere()) return;
  if (!channels.length) return showWarningToast('后台暂未配置可用充值通道');
  const choice = await askForAmount(channels, rules);
  if (!choice || !scope.isShown) return;
  const order = await createRechargeOrder(choice.amount, choice.channel);
  const checkPaid = async () => (await queryRecharge(order.orderNo)).payStatus.toLowerCase() === 'paid';
  openRecharge.remember(order.orderNo);
  await payGateway.pay(order, checkPaid);
  await waitForRechargePaid(order.orderNo);
  if (!scope.isShown) return;
  openRecharge.forget();
  showSuccessToast('充值成功');
}
