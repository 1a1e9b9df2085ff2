import type { Icon } from '@/ui_kit/theme/icon';
import RechargeIcon from '~icons/ic/round-add-card';
import GiftIcon from '~icons/ic/round-card-giftcard';
import CardIcon from '~icons/ic/round-credit-card';
import ReferralIcon from '~icons/ic/round-group-add';
import OtherIcon from '~icons/ic/round-receipt-long';
import RefundIcon from '~icons/ic/round-replay';
import EarningIcon from '~icons/ic/round-savings';
import DepositIcon from '~icons/ic/round-security';
import OrderIcon from '~icons/ic/round-sports-esports';
import NumberIcon from '~icons/ic/round-tag';
import MemberIcon from '~icons/ic/round-workspace-premium';
import { isWalletLogRefund, WalletLogCategory, walletLogCategory } from './log_vocabulary';
import type { WalletLog } from './wallet_log';

export interface WalletLogLook {
  color: string;
  icon: Icon;
}

/** The colour and icon of each category, also used in the list of income. */
export const categoryLooks: Record<WalletLogCategory, WalletLogLook> = {
  [WalletLogCategory.recharge]: { color: '#22c55e', icon: RechargeIcon },
  [WalletLogCategory.withdraw]: { color: '#0ea5e9', icon: CardIcon },
  [WalletLogCategory.member]: { color: '#f5a524', icon: MemberIcon },
  [WalletLogCategory.premiumId]: { color: '#8b5cf6', icon: NumberIcon },
  [WalletLogCategory.gift]: { color: '#ec4899', icon: GiftIcon },
  [WalletLogCategory.serviceOrder]: { color: '#ff6b35', icon: OrderIcon },
  [WalletLogCategory.referral]: { color: '#06b6d4', icon: ReferralIcon },
  [WalletLogCategory.deposit]: { color: '#f59e0b', icon: DepositIcon },
  [WalletLogCategory.other]: { color: '#14b8a6', icon: OtherIcon },
};

export function walletLogLook(log: WalletLog): WalletLogLook {
  const category = walletLogCategory(log);
  const look = categoryLooks[category];
  const { withdraw, serviceOrder } = WalletLogCategory;
  if (category !== withdraw && category !== serviceOrder) return look;
  if (isWalletLogRefund(log)) return { ...look, icon: RefundIcon };
  return category === serviceOrder && log.change >= 0 ? { ...look, icon: EarningIcon } : look;
}
