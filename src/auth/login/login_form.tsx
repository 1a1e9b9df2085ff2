import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { AgreementLine } from './agreement_line';
import type { LoginScreen } from './login_screen';

interface LoginFormProps {
  screen: LoginScreen;
  title: string;
  submitLabel: string;
  children: ReactNode;
}

/** The column that the forms to be filled in by hand have in common. */
export const LoginForm = observer(({ screen, title, submitLabel, children }: LoginFormProps) => (
  <div className="no-scrollbar size-full scroll-y scroll-pb-16 px-(--side) pb-24">
    <h2 className="text-[18px] font-black">{title}</h2>
    <div className="mt-16 flex flex-col gap-12">{children}</div>
    <div className="mt-14 mb-16">
      <AgreementLine accepted={screen.isAgreed} onChange={screen.agree} />
    </div>
    <GradientPrimaryButton label={submitLabel} busy={screen.isSubmitting} onPressed={screen.submit} />
  </div>
));
