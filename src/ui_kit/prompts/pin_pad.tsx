import { observer } from 'mobx-react-lite';
import { useRef, useState } from 'react';
import BackspaceIcon from '~icons/ic/outline-backspace';
import { Tappable } from '../basics/tappable';
import { useKeys } from '../inputs/use_keys';
import { useScreen } from '../screen_model';

interface PinPadProps {
  length: number;
  /** Checks the complete code. The pad ignores input meanwhile and is cleared afterwards. */
  onCompleted: (code: string) => Promise<unknown>;
  obscureDigits?: boolean;
  /** A hint or error below the cells. */
  message?: string;
  messageIsError?: boolean;
}

const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9'];
const KEY = 'flex h-54 items-center justify-center rounded-16 text-22';

const PinCell = ({ digit, isActive, obscure }: { digit?: string; isActive: boolean; obscure?: boolean }) => (
  <span
    className={`flex h-52 w-44 items-center justify-center rounded-14 bg-surface text-22 font-extrabold inset-ring transition-shadow duration-160 ${
      isActive ? 'inset-ring-[1.6px]' : ''
    } ${isActive || digit ? 'inset-ring-accent' : 'inset-ring-border'}`}
  >
    {digit && !obscure ? (
      digit
    ) : (
      <span
        className={`size-12 rounded-full bg-(--text-color-primary) transition-transform duration-140 ${digit ? '' : 'scale-0'}`}
      />
    )}
  </span>
);

/** A numeric keypad for codes, which keeps them from the phone's keyboard and the browser. */
export const PinPad = observer(
  ({ length, onCompleted, obscureDigits, message, messageIsError }: PinPadProps) => {
    const scope = useScreen((own) => own);
    const [entered, setEntered] = useState('');
    const isChecking = scope.isBusy('check');

    const type = async (digit: string) => {
      const code = entered + digit;
      setEntered(code);
      if (code.length < length) return;
      await scope.act('check', () => onCompleted(code));
      setEntered('');
    };
    const erase = () => setEntered(entered.slice(0, -1));
    const pad = useRef<HTMLDivElement>(null);
    useKeys(pad, (key) => {
      if (isChecking) return;
      if (key === 'Backspace') erase();
      else if (/^\d$/.test(key)) void type(key);
    });

    return (
      <div ref={pad} className="flex flex-col items-center">
        <p role="status" className="sr-only">
          已输入 {entered.length} 位，共 {length} 位
        </p>
        <div aria-hidden="true" className="flex justify-center gap-10">
          {Array.from({ length }, (_, index) => (
            <PinCell
              key={index}
              digit={entered[index]}
              isActive={index === entered.length && !isChecking}
              obscure={obscureDigits}
            />
          ))}
        </div>
        <p
          aria-live="polite"
          className={`flex min-h-34 items-center text-center text-12 font-semibold ${messageIsError ? 'text-companion' : 'text-tertiary'}`}
        >
          {message}
        </p>
        <fieldset
          disabled={isChecking}
          className="grid w-full max-w-320 grid-cols-3 gap-10 py-5 disabled:opacity-50"
        >
          {KEYS.map((digit) => (
            <PinKey key={digit} digit={digit} onTap={type} />
          ))}
          <span />
          <PinKey digit="0" onTap={type} />
          <Tappable instant label="删除" className={`${KEY} text-secondary`} onTap={erase}>
            <BackspaceIcon />
          </Tappable>
        </fieldset>
      </div>
    );
  },
);

const PinKey = ({ digit, onTap }: { digit: string; onTap: (digit: string) => void }) => (
  <Tappable instant className={`${KEY} border bg-surface font-bold`} onTap={() => onTap(digit)}>
    {digit}
  </Tappable>
);
