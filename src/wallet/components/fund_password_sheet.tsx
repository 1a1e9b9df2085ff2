import { useState } from 'react';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { showContentSheet } from '@/ui_kit/overlays/content_sheet';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import { FundPasswordField } from '@/ui_kit/prompts/fund_password';
import { retryWrongPassword } from '../payments/wrong_password';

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
