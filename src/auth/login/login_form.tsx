import { observer } from 'mobx-react-lite';
import { type ReactNode, useRef } from 'react';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { Tappable } from '@/ui_kit/basics/tappable';
import { focusEmptyField, KeyboardKeepRegion } from '@/ui_kit/inputs/focus_rules';
import BackIcon from '~icons/ic/round-arrow-back-ios-new';
import { AgreementLine } from './agreement_line';
import type { LoginScreen } from './login_screen';

interface LoginFormProps {
  screen: LoginScreen;
  title: string;
  submitLabel: string;
  children: ReactNode;
}

/** The shared layout of the password and SMS forms. */
export const LoginForm = observer(({ screen, title, submitLabel, children }: LoginFormProps) => {
  const form = useRef<HTMLDivElement>(null);
  const submit = () => {
    void screen.submit();
    if (screen.isAgreed) focusEmptyField(form.current);
  };
  return (
    <div ref={form} className="no-scrollbar size-full scroll-y px-(--side) pb-24">
      <div className="flex items-center gap-8">
        <Tappable label="返回" onTap={screen.stepBack} className="tap -ms-4 shrink-0 rtl:-scale-x-100">
          <BackIcon className="size-20" />
        </Tappable>
        <h2 className="text-[1.125rem] font-black">{title}</h2>
      </div>
      <div className="mt-16 flex flex-col gap-12">{children}</div>
      <div className="mt-14 mb-16">
        <AgreementLine accepted={screen.isAgreed} onChange={screen.agree} />
      </div>
      <KeyboardKeepRegion>
        <GradientPrimaryButton label={submitLabel} busy={screen.isSubmitting} onPressed={submit} />
      </KeyboardKeepRegion>
    </div>
  );
});
