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

const NOTHING_TYPED: { field?: Element; text?: string } = {};

function whatIsTyped() {
  const field = document.activeElement;
  const isField = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
  return isField ? { field, text: field.value } : NOTHING_TYPED;
}

/** The button in a code field, with a countdown after each use. */
export const SendCodeButton = observer(
  ({ sender, onSend, label = '发送验证码', sendingLabel = '发送中…' }: SendCodeButtonProps) => {
    const { countdown, isSending } = sender;
    const button = useRef<HTMLButtonElement>(null);
    const isSent = countdown > 0;
    const wasSent = useRef(isSent);
    const typedAtTap = useRef(NOTHING_TYPED);
    const send = () => {
      typedAtTap.current = whatIsTyped();
      onSend();
    };
    // Focuses the field for the code, unless the user has moved on meanwhile.
    useEffect(() => {
      const { field, text } = whatIsTyped();
      const isTyping = field && (field !== typedAtTap.current.field || text !== typedAtTap.current.text);
      if (isSent && !wasSent.current && !isTyping)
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
          onTap={send}
          className="tap shrink-0 text-13 font-bold text-accent tabular-nums disabled:text-tertiary"
        >
          {state || label}
        </Tappable>
      </KeyboardKeepRegion>
    );
  },
);
