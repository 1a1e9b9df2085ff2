import { useState } from 'react';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { markPlace } from '@/ui_kit/navigation';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import { errorMessageOf, showErrorToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import { FundPasswordField } from '@/ui_kit/prompts/fund_password';

const FundPasswordSheet = ({ close }: { close: (password: string) => void }) => {
  const [password, setPassword] = useState('');
  const submit = () => {
    if (/^\d{6}$/.test(password)) close(password);
    else showWarningToast('资金密码必须为 6 位数字');
  };
  return (
    <div className="flex flex-col gap-16">
      <FundPasswordField value={password} onChange={setPassword} onSubmit={submit} hint="6 位资金密码" />
      <GradientPrimaryButton label="继续" flat onPressed={submit} />
    </div>
  );
};

/**
 * Asks for the fund password and sends a request with it. If the password is wrong, asks again. Does nothing if the user
 * cancels.
 */
export const withWalletPassword = (send: (password: string) => Promise<unknown>): Promise<void> =>
  retryWrongPassword(async () => {
    const password = await showContentSheet<string>({
      title: '输入资金密码',
      body: (close) => <FundPasswordSheet close={close} />,
    });
    if (password) await send(password);
  });

/**
 * Repeats an attempt that asks for the fund password and sends it, until the password is right. Only the backend can
 * check it.
 */
export async function retryWrongPassword<T>(attempt: () => Promise<T>): Promise<T> {
  const isStillHere = markPlace();
  for (;;) {
    try {
      return await attempt();
    } catch (error) {
      if (!isWrongPassword(error) || !isStillHere()) throw error;
      showErrorToast(error);
    }
  }
}

/** False once the backend accepts no more attempts. */
const isWrongPassword = (error: unknown) => /资金密码错误(?!次数过多)/.test(errorMessageOf(error));
