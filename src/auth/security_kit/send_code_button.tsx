import { observer } from 'mobx-react-lite';
import { KeyboardKeepRegion } from '@/ui_kit/inputs/focus_rules';
import { lightHaptic } from '@/ui_kit/theme/haptics';
import type { SmsCodeSender } from './sms_code_sender';

interface SendCodeButtonProps {
  sender: SmsCodeSender;
  onSend: () => void;
  label?: string;
  sendingLabel?: string;
}

/** Stands at the end of a code's field and counts the seconds until it can be used again. */
export const SendCodeButton = observer(
  ({ sender, onSend, label = '发送验证码', sendingLabel = '发送中…' }: SendCodeButtonProps) => {
    const { countdown, isSending } = sender;
    const state = countdown ? `${countdown}s` : isSending && sendingLabel;
    const send = () => {
      lightHaptic();
      onSend();
    };
    return (
      <KeyboardKeepRegion>
        <button
          type="button"
          aria-label={label}
          disabled={Boolean(state)}
          onClick={send}
          className="tap shrink-0 text-13 font-bold text-accent tabular-nums transition-opacity active:opacity-50 disabled:text-tertiary"
        >
          {state || label}
        </button>
      </KeyboardKeepRegion>
    );
  },
);
