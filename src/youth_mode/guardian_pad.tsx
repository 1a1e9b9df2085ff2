import { observer } from 'mobx-react-lite';
import { PinPad } from '@/ui_kit/prompts/pin_pad';
import type { PadMessage } from './pad_message';

interface GuardianPadProps {
  message: PadMessage;
  onCompleted: (digits: string) => Promise<unknown>;
}

/** Takes the guardian's password. */
export const GuardianPasswordPad = observer(({ message, onCompleted }: GuardianPadProps) => (
  <PinPad
    length={4}
    obscureDigits
    message={message.text}
    messageIsError={message.isError}
    onCompleted={onCompleted}
  />
));
