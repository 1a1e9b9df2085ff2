import type { ComponentProps } from 'react';
import { FormInputField } from '@/ui_kit/inputs/form_input_field';
import { digitsOnly } from '@/ui_kit/inputs/text_entry';
import LockIcon from '~icons/ic/outline-lock';
import ShieldIcon from '~icons/ic/outline-shield';
import { SecurityFieldLabel } from './security_form';
import { SendCodeButton } from './send_code_button';
import type { SmsCodeSender } from './sms_code_sender';

interface SecurityFieldProps extends ComponentProps<typeof FormInputField> {
  label: string;
}

export const SecurityField = ({ label, ...field }: SecurityFieldProps) => (
  <SecurityFieldLabel label={label}>
    <FormInputField aria-label={label} action="next" {...field} />
  </SecurityFieldLabel>
);

interface ValueProps {
  label: string;
  value: string;
  onChange: (value: string) => void;
}

interface PasswordFieldProps extends ValueProps {
  placeholder: string;
  autoComplete: 'new-password' | 'current-password';
}

export const PasswordField = (field: PasswordFieldProps) => (
  <SecurityField {...field} icon={<LockIcon />} obscure />
);

/** Not a password input: the browser would offer to save the digits as the login password. */
export const FundPasswordField = (field: ValueProps & { placeholder: string }) => (
  <div className="[&_input]:[-webkit-text-security:disc]">
    <SecurityField
      {...field}
      icon={<LockIcon />}
      inputMode="numeric"
      filter={digitsOnly}
      maxLength={6}
      data-1p-ignore
      data-lpignore="true"
    />
  </div>
);

interface SmsCodeFieldProps extends ValueProps {
  sender: SmsCodeSender;
  onSend: () => void;
}

export const SmsCodeField = ({ sender, onSend, ...field }: SmsCodeFieldProps) => (
  <SecurityField
    {...field}
    icon={<ShieldIcon />}
    placeholder="请输入验证码"
    inputMode="numeric"
    autoComplete="one-time-code"
    filter={digitsOnly}
    maxLength={6}
    trailing={<SendCodeButton sender={sender} onSend={onSend} />}
  />
);
