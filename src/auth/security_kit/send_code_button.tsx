import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { KeyboardKeepRegion } from '@/ui_kit/inputs/focus_rules';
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
    return (
      <KeyboardKeepRegion>
        <Tappable
          ref={button}
          label={label}
          disabled={Boolean(state)}
          onTap={onSend}
          className="tap shrink-0 text-13 font-bold text-accent tabular-nums disabled:text-tertiary"
        >
          {state || label}
        </Tappable>
      </KeyboardKeepRegion>
    );
  },
);
