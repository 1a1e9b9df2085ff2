import { lookUp } from '@/core/values/readers';
import { IconTile } from '@/ui_kit/basics/icon_tile';
import { SignedMoneyText } from '@/ui_kit/money';
import RefundIcon from '~icons/ic/round-replay';
import ServiceIcon from '~icons/ic/round-support-agent';
import TransferIcon from '~icons/ic/round-swap-horiz';
import { WalletCard } from '../components/wallet_card';
import { categoryLooks, type WalletLogLook } from '../logs/log_look';
import { WalletLogCategory } from '../logs/log_vocabulary';
import { type IncomeFlow, incomeFlowTimes } from './income_flow';

const { serviceOrder, referral, gift, deposit, withdraw, other } = WalletLogCategory;

const looks: Record<string, WalletLogLook> = {
  provider_order_settlement: categoryLooks[serviceOrder],
  provider_order_service_commission: { ...categoryLooks[serviceOrder], icon: ServiceIcon },
  provider_order_reward: categoryLooks[referral],
  gift_receive: categoryLooks[gift],
  provider_deposit_refund: categoryLooks[deposit],
  income_withdraw_freeze: categoryLooks[withdraw],
  income_withdraw_refund: { ...categoryLooks[withdraw], icon: RefundIcon },
  income_transfer_out: { color: '#8b5cf6', icon: TransferIcon },
};

const lookOf = (bizType: string) => lookUp(looks, bizType) ?? categoryLooks[other];

export const IncomeFlowRow = ({ flow }: { flow: IncomeFlow }) => (
  <WalletCard className="flex items-center gap-12 p-14">
    <IconTile {...lookOf(flow.bizType)} size={42} />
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
