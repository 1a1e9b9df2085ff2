import { SignedMoneyText } from '@/ui_kit/money';
import type { Icon } from '@/ui_kit/theme/icon';
import GiftIcon from '~icons/ic/round-card-giftcard';
import WithdrawIcon from '~icons/ic/round-credit-card';
import ReferralIcon from '~icons/ic/round-group-add';
import OtherIcon from '~icons/ic/round-receipt-long';
import RefundIcon from '~icons/ic/round-replay';
import DepositIcon from '~icons/ic/round-security';
import OrderIcon from '~icons/ic/round-sports-esports';
import ServiceIcon from '~icons/ic/round-support-agent';
import TransferIcon from '~icons/ic/round-swap-horiz';
import { WalletCard } from '../components/wallet_card';
import { LogIcon } from '../logs/log_icon';
import { type IncomeFlow, incomeFlowTimes } from './income_flow';

const looks: Record<string, { color: string; icon: Icon }> = {
  provider_order_settlement: { color: '#ff6b35', icon: OrderIcon },
  provider_order_service_commission: { color: '#ff6b35', icon: ServiceIcon },
  provider_order_reward: { color: '#06b6d4', icon: ReferralIcon },
  gift_receive: { color: '#ec4899', icon: GiftIcon },
  provider_deposit_refund: { color: '#f59e0b', icon: DepositIcon },
  income_withdraw_freeze: { color: '#0ea5e9', icon: WithdrawIcon },
  income_withdraw_refund: { color: '#0ea5e9', icon: RefundIcon },
  income_transfer_out: { color: '#8b5cf6', icon: TransferIcon },
};

const lookOf = (bizType: string) =>
  Object.hasOwn(looks, bizType) ? looks[bizType]! : { color: '#14b8a6', icon: OtherIcon };

export const IncomeFlowRow = ({ flow }: { flow: IncomeFlow }) => (
  <WalletCard className="flex items-center gap-12 p-14">
    <LogIcon {...lookOf(flow.bizType)} />
    <div className="min-w-0 flex-1">
      <p className="truncate text-14 font-bold">{flow.title}</p>
      <p className="mt-3 text-11 text-tertiary">{incomeFlowTimes(flow)}</p>
    </div>
    <SignedMoneyText
      amount={flow.change}
      className={`shrink-0 text-15 font-black ${flow.change >= 0 ? 'text-success' : ''}`}
    />
  </WalletCard>
);
