import { amountText, formatCentsPlain, type Money } from '@/core/money';
import { TextLinkButton } from '@/ui_kit/basics/action_buttons';
import { WalletTextField } from './wallet_text_field';

const nineDigits = amountText(9);

interface WalletAmountFieldProps {
  hint: string;
  value: string;
  onChange: (value: string) => void;
  /** Adds a button that fills in the whole balance. */
  all?: { label: string; amount: Money };
}

export const WalletAmountField = ({ all, ...field }: WalletAmountFieldProps) => (
  <div className="flex flex-col">
    <WalletTextField {...field} inputMode="decimal" filter={nineDigits} />
    {all && (
      <div className="flex justify-end">
        <TextLinkButton
          label={all.label}
          onTap={() => field.onChange(formatCentsPlain(all.amount))}
          className="tap px-4 py-8 text-12 text-accent"
        />
      </div>
    )}
  </div>
);
