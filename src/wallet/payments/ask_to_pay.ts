import { pages } from '@/app/navigation/pages';
import { loadCurrentUserRecord } from '@/core/session/current_user';
import { textOf } from '@/core/values/readers';
import { markPlace, push } from '@/ui_kit/navigation';
import { askFundPassword } from '@/ui_kit/prompts/fund_password';
import { youthModeGate } from '@/youth_mode/youth_mode_gate';
import { fetchWalletStatus, WalletState } from '../wallet_status';

/**
 * Asks for the fund password of a payment. A user without a wallet opens one first. Returns undefined if the user
 * cancels.
 */
export async function askToPay(payment: Parameters<typeof askFundPassword>[0]): Promise<string | undefined> {
  if (youthModeGate('支付')) return undefined;
  const isStillHere = markPlace();
  if (!(await hasWallet())) {
    if (!isStillHere()) return undefined;
    await push(pages.wallet);
    if (!(await hasWallet())) return undefined;
  }
  return isStillHere() ? askFundPassword(payment) : undefined;
}

/** True if the status cannot be loaded: the backend then decides about the payment itself. */
async function hasWallet(): Promise<boolean> {
  if (textOf(loadCurrentUserRecord()?.walletStatus) === '3') return true;
  const status = await fetchWalletStatus().catch(() => undefined);
  return !status || status.walletStatus === WalletState.active;
}
