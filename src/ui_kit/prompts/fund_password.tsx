import { useState } from 'react';
import { type PageView, page, push } from '../navigation';
import { DialogActions } from '../overlays/dialog_button';
import { DialogCard } from '../overlays/dialog_frame';
import { LabelValueRow } from '../overlays/label_value_row';
import { DigitField } from './digit_field';

const LENGTH = 6;

interface FundPasswordFieldProps {
  value: string;
  onChange: (value: string) => void;
  onSubmit: () => void;
  hint: string;
}

export const FundPasswordField = (field: FundPasswordFieldProps) => (
  <DigitField {...field} maxLength={LENGTH} secret />
);

interface Payment {
  title?: string;
  /** Says in one line what the password is for. */
  note: string;
  /** Labels and values of what is being paid. */
  details?: readonly (readonly [label: string, value: string])[];
}

const FundPasswordDialog: PageView<Payment, string> = ({
  title = '输入资金密码',
  note,
  details = [],
  close,
}) => {
  const [password, setPassword] = useState('');
  const isComplete = password.length === LENGTH;
  const submit = () => {
    if (isComplete) close(password);
  };
  return (
    <DialogCard>
      <h2 className="text-center text-19 font-black wrap-anywhere">{title}</h2>
      <p className="mt-7 text-center text-12 text-secondary">{note}</p>
      {details.length > 0 && (
        <dl className="mt-14 flex flex-col divide-y rounded-14 border bg-page-background px-13 py-3">
          {details.map(([label, value]) => (
            <div key={label} className="py-7">
              <LabelValueRow label={label} value={value} />
            </div>
          ))}
        </dl>
      )}
      <div className="my-18">
        <FundPasswordField value={password} onChange={setPassword} onSubmit={submit} hint="6 位数字" />
      </div>
      <DialogActions
        confirmLabel="确认支付"
        faint={!isComplete}
        onConfirm={submit}
        onCancel={() => close()}
      />
    </DialogCard>
  );
};

const fundPasswordDialog = page(() => FundPasswordDialog, 'dialog');

/** Asks for the six-digit password for payments. Undefined if the user cancels. */
export const askFundPassword = (payment: Payment) => push(fundPasswordDialog, payment);
