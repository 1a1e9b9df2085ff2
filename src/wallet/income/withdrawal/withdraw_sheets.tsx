import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { formatMoney } from '@/core/money';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { Tappable } from '@/ui_kit/basics/tappable';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import TickedMark from '~icons/ic/round-check-box';
import EmptyMark from '~icons/ic/round-check-box-outline-blank';
import { WalletAmountField } from '../../components/wallet_amount_field';
import { payoutAccountLabel } from '../bank_card/payout_account';
import { PayoutAccountTile } from '../bank_card/payout_account_tile';
import type { WithdrawRequest } from '../income_api';
import { isLaborTaxMethod } from './tax_breakdown';
import { TaxProcessLink } from './tax_process_sheet';
import { WithdrawForm, type WithdrawOffer } from './withdraw_form';
import type { WithdrawPreview } from './withdraw_record';
import { withdrawLimitsText, withdrawTaxNote } from './withdraw_texts';

export const askForWithdrawal = (offer: WithdrawOffer) =>
  showContentSheet<WithdrawRequest>({
    title: '申请提现',
    body: (close) => <WithdrawFormSheet offer={offer} close={close} />,
  });

export const confirmWithdrawal = (preview: WithdrawPreview) =>
  showContentSheet<true>({
    title: '确认提现',
    body: (close) => <WithdrawConfirmSheet preview={preview} onConfirm={() => close(true)} />,
  });

interface FormSheetProps {
  offer: WithdrawOffer;
  close: (request: WithdrawRequest) => void;
}

const WithdrawFormSheet = observer(({ offer, close }: FormSheetProps) => {
  const [form] = useState(() => new WithdrawForm(offer, close));
  const { withdrawableCents } = offer.income;
  return (
    <div className="flex flex-col gap-12">
      <p className="text-12 text-secondary">
        可提现 {formatMoney(withdrawableCents)} · {withdrawLimitsText(offer.rules)}
      </p>
      <WalletAmountField
        hint="提现金额（元）"
        value={form.text}
        onChange={form.type}
        all={{ label: '全部提现', amount: withdrawableCents }}
      />
      {offer.cards.map((card) => (
        <PayoutAccountTile
          key={card.id}
          title={payoutAccountLabel(card)}
          text={card.accountName}
          selected={card.id === form.cardId}
          onTap={() => form.choose(card.id)}
        />
      ))}
      <TaxNotice form={form} />
      <GradientPrimaryButton label="提现试算" flat onPressed={form.submit} />
    </div>
  );
});

const TaxNotice = observer(({ form }: { form: WithdrawForm }) => {
  const { notice, needsAcceptance, hasAccepted, offer } = form;
  if (!notice.length) return null;
  if (!needsAcceptance) return <p className="text-12 text-secondary">{notice[0]}</p>;
  const Mark = hasAccepted ? TickedMark : EmptyMark;
  return (
    <div className="rounded-14 border bg-page-background p-14 text-12 text-secondary">
      <h3 className="mb-6 text-13 font-bold text-primary">税费说明</h3>
      {notice.map((line, index) => (
        <p key={line}>
          {index + 1}. {line}
        </p>
      ))}
      <Tappable
        role="checkbox"
        aria-checked={hasAccepted}
        onTap={form.toggleAcceptance}
        className="tap mt-10 flex items-center gap-6 text-start font-bold text-primary"
      >
        <Mark className={`size-20 shrink-0 ${hasAccepted ? 'text-accent' : 'text-tertiary'}`} />
        {offer.income.taxNoticeCheckbox || '我已阅读并理解以上税费说明'}
      </Tappable>
    </div>
  );
});

interface ConfirmSheetProps {
  preview: WithdrawPreview;
  onConfirm: () => void;
}

const WithdrawConfirmSheet = ({ preview, onConfirm }: ConfirmSheetProps) => {
  const { amount, fee, tax, actual, taxMethod, taxBreakdown } = preview;
  return (
    <>
      <dl className="flex flex-col gap-12 text-14">
        <AmountRow label="提现金额" amount={amount} />
        <AmountRow label="手续费" amount={fee} />
        {(tax > 0 || isLaborTaxMethod(taxMethod)) && (
          <div>
            <AmountRow label="预扣个税" amount={tax} />
            <p className="mt-6 text-12 text-secondary">{withdrawTaxNote(preview)}</p>
            <TaxProcessLink breakdown={taxBreakdown} method={taxMethod} />
          </div>
        )}
        <hr />
        <div className="text-accent">
          <AmountRow label="预计到账" amount={actual} strong />
        </div>
      </dl>
      <div className="mt-20">
        <GradientPrimaryButton label="确认提现" flat onPressed={onConfirm} />
      </div>
    </>
  );
};

const AmountRow = ({ label, amount, strong }: { label: string; amount: number; strong?: boolean }) => (
  <div className={`flex justify-between gap-12 ${strong ? 'text-16 font-black' : ''}`}>
    <dt className={strong ? '' : 'text-secondary'}>{label}</dt>
    <dd className="font-bold tabular-nums">{formatMoney(amount)}</dd>
  </div>
);
