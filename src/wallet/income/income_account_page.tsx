import { observer } from 'mobx-react-lite';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import CardIcon from '~icons/ic/round-credit-card';
import { WalletNavRow } from '../components/wallet_nav_row';
import { WalletPagedList } from '../components/wallet_paged_list';
import type { IncomeAccount } from '../income_account';
import { IncomeAccountScreen } from './income_account_screen';
import { IncomeCard } from './income_card';
import { IncomeFlowRow } from './income_flow_row';

interface IncomeAccountParams {
  income: IncomeAccount;
  /** The verified real name. */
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
      <IncomeCard income={income} onRecords={screen.openRecords} />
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
        <WalletNavRow icon={CardIcon} title="提现银行卡" text={cardLabel} onTap={changeCard} />
      </div>
      <h2 className="mt-20 text-16 font-black">收益流水</h2>
    </div>
  );
});
