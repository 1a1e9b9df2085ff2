import { useState } from 'react';
import { formatMoney, type Money, tryParseAmountCents } from '@/core/money';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { WalletAmountField } from '../components/wallet_amount_field';
import type { IncomeAccount } from '../income_account';

/** Asks how much income to convert to beans. This includes income that cannot be withdrawn yet. */
export const askForTransfer = ({ totalCents, transferNoticeText }: IncomeAccount) =>
  showContentSheet<Money>({
    title: '转入消费账户',
    body: (close) => <TransferForm total={totalCents} notice={transferNoticeText.trim()} close={close} />,
  });

interface TransferFormProps {
  total: Money;
  notice: string;
  close: (amount: Money) => void;
}

const TransferForm = ({ total, notice, close }: TransferFormProps) => {
  const [text, setText] = useState('');
  const submit = () => {
    const amount = tryParseAmountCents(text) ?? 0;
    if (amount <= 0) showWarningToast('请输入有效的转入金额');
    else if (amount > total) showWarningToast('收益账户余额不足');
    else close(amount);
  };
  return (
    <>
      <p className="text-13 text-secondary">可转入 {formatMoney(total)}，1 元兑换 1 金豆。</p>
      <p className="mt-4 mb-12 text-12 text-secondary">
        {notice || '转入后不能再提现，也不能转回收益账户。'}
      </p>
      <WalletAmountField
        hint="转入金额（元）"
        value={text}
        onChange={setText}
        all={{ label: '全部转入', amount: total }}
      />
      <div className="mt-8">
        <GradientPrimaryButton label="继续" flat onPressed={submit} />
      </div>
    </>
  );
};
