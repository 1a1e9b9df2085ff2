import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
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
    const button = useRef<HTMLButtonElement>(null);
    const isSent = countdown > 0;
    const wasSent = useRef(isSent);
    // Once the code is on its way, the next thing to do is to type it.
    useEffect(() => {
      if (isSent && !wasSent.current)
        button.current?.closest('div:has(input)')?.querySelector('input')?.focus();
      wasSent.current = isSent;
    }, [isSent]);
    const state = countdown ? `${countdown}s` : isSending && sendingLabel;
    const send = () => {
      lightHaptic();
      onSend();
    };
    return (
      <KeyboardKeepRegion>
        <button
          ref={button}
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
