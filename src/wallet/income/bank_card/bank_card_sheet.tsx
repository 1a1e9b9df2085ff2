import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { Tappable } from '@/ui_kit/basics/tappable';
import { digitsOnly } from '@/ui_kit/inputs/text_entry';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import ChevronIcon from '~icons/ic/round-expand-more';
import { WalletTextField } from '../../components/wallet_text_field';
import type { BankCardInput } from '../income_api';
import { BankCardForm } from './bank_card_form';
import { type PayoutAccount, payoutAccountLabel } from './payout_account';
import { PayoutAccountTile } from './payout_account_tile';

interface CardQuestion {
  /** The verified real name, which the card must have. */
  holder: string;
  banks: readonly string[];
  /** The card to replace. */
  present: PayoutAccount | undefined;
  typed: BankCardInput | undefined;
}

export const askForBankCard = (question: CardQuestion) =>
  showContentSheet<BankCardInput>({
    title: question.present ? '更换银行卡' : '绑定银行卡',
    body: (close) => <BankCardFormSheet {...question} close={close} />,
  });

interface FormSheetProps extends CardQuestion {
  close: (card: BankCardInput) => void;
}

const BankCardFormSheet = observer(({ holder, banks, present, typed: before, close }: FormSheetProps) => {
  const [form] = useState(() => new BankCardForm(holder, banks, present, before, close));
  const { typed, type } = form;
  return (
    <div className="flex flex-col gap-12">
      <PayoutAccountTile title="银行卡" text="提现仅支持绑定一张本人银行卡" selected />
      {present && (
        <p className="text-12 text-secondary">
          当前账户：{payoutAccountLabel(present)}
          <br />
          更换后新的提现打到新卡，已提交的提现仍打到原卡
        </p>
      )}
      <Tappable
        onTap={form.pickBank}
        className="flex min-h-50 items-center justify-between gap-8 rounded-16 border bg-page-background px-14 text-start text-14"
      >
        <span className={form.bankLabel ? 'font-semibold' : 'font-medium text-tertiary'}>
          {form.bankLabel || '选择开户银行'}
        </span>
        <ChevronIcon className="size-20 shrink-0 text-tertiary" />
      </Tappable>
      {form.isOtherBank && (
        <WalletTextField
          hint="开户银行全称"
          value={typed.bankName}
          onChange={(bankName) => type({ bankName })}
          maxLength={64}
          action="next"
        />
      )}
      <WalletTextField
        hint={present ? '输入完整卡号以更换' : '银行卡号'}
        value={typed.accountNo}
        onChange={(accountNo) => type({ accountNo })}
        inputMode="numeric"
        filter={digitsOnly}
        maxLength={19}
        action="next"
      />
      <WalletTextField
        hint="开户支行（选填）"
        value={typed.bankBranch}
        onChange={(bankBranch) => type({ bankBranch })}
        maxLength={128}
      />
      <p className="rounded-12 bg-accent-tint p-12 text-12 text-secondary">
        持卡人：{holder || '请先完成实名认证'}
        <br />
        仅支持持卡人与实名认证姓名一致的银行卡
      </p>
      <GradientPrimaryButton label={present ? '确认更换' : '保存银行卡'} flat onPressed={form.submit} />
    </div>
  );
});
