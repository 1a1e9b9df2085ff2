import { observer } from 'mobx-react-lite';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import ChevronIcon from '~icons/ic/round-chevron-right';
import CardIcon from '~icons/ic/round-credit-card';
import { WalletCard } from '../components/wallet_card';
import { WalletPagedList } from '../components/wallet_paged_list';
import type { IncomeAccount } from '../income_account';
import { IncomeAccountScreen } from './income_account_screen';
import { IncomeCard } from './income_card';
import { IncomeFlowRow } from './income_flow_row';

interface IncomeAccountParams {
  income: IncomeAccount;
  /** As it was verified. */
  realName: string;
}

export const IncomeAccountPage: PageView<IncomeAccountParams> = observer(({ income, realName }) => {
  const screen = useScreen((scope) => new IncomeAccountScreen(scope, income, realName));
  return (
    <WalletPagedList
      title="收益账户"
      emptyText="暂无收益流水"
      list={screen.list}
      row={(flow) => <IncomeFlowRow flow={flow} />}
    >
      <IncomeHead screen={screen} />
    </WalletPagedList>
  );
});

const IncomeHead = observer(({ screen }: { screen: IncomeAccountScreen }) => {
  const { income, isBusy, cardLabel, withdraw, transfer, changeCard } = screen;
  return (
    <div className="px-16 pt-8">
      <IncomeCard income={income} />
      <div className="mt-14 grid grid-cols-2 gap-10">
        <GradientPrimaryButton label="提现" flat onPressed={isBusy ? undefined : withdraw} />
        <Tappable
          disabled={isBusy}
          onTap={transfer}
          press="shrink"
          className="min-h-48 rounded-[15px] border border-accent/40 bg-surface px-10 text-14 font-extrabold text-accent transition-opacity disabled:opacity-50"
        >
          转入消费账户
        </Tappable>
      </div>
      <p className="mt-10 text-11 text-secondary">
        转入消费账户不计个税，但转入后只能用于消费，不能再提现，也不能转回。
      </p>
      <div className="mt-12">
        <WalletCard className="overflow-hidden">
          <Tappable
            onTap={changeCard}
            press="tint"
            className="flex w-full items-center gap-12 p-16 text-start"
          >
            <CardIcon className="size-20 shrink-0 text-accent" />
            <span className="shrink-0 text-13 font-bold">提现银行卡</span>
            <span className="min-w-0 flex-1 truncate text-end text-12 text-tertiary">{cardLabel}</span>
            <ChevronIcon className="-ms-6 size-18 shrink-0 text-tertiary rtl:-scale-x-100" />
          </Tappable>
        </WalletCard>
      </div>
      <h2 className="mt-20 text-16 font-black">收益流水</h2>
    </div>
  );
});
