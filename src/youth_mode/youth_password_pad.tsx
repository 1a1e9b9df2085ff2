import { observer } from 'mobx-react-lite';
import { PinPad } from '@/ui_kit/prompts/pin_pad';
import type { PadMessage } from './pad_message';

interface YouthPasswordPadProps {
  message: PadMessage;
  onCompleted: (digits: string) => Promise<unknown>;
}

export const YouthPasswordPad = observer(({ message, onCompleted }: YouthPasswordPadProps) => (
  <PinPad
    length={4}
    obscureDigits
    message={message.text}
    messageIsError={message.isError}
    onCompleted={onCompleted}
  />
));
